/*
 * Decides whether the player meets a requirement record, a tree whose nodes and arguments lie in
 * flat arrays and name each other by index, counted from 1, with 0 for none. MeetsRequirements
 * starts at the last node; CheckRequirement limits the work and hands each node to Node::Check,
 * which picks the check for its type. Or and And come back to CheckRequirement for their children,
 * while the other checks compare Operands with the player state, the device or the language. The
 * player and both counters are plain statics, so evaluations must not run on several threads at
 * once.
 */
#include "utils/RequirementUtils.h"

#include "common/utils/Assert.h"
#include "platform/DeviceInfoManager.h"
#include "schemas/requirements_generated.h"
#include "utils/Localization.h"

#include <algorithm>

using Lib::Requirements::RequirementArgument;
using Lib::Requirements::RequirementCondition;
using Lib::Requirements::RequirementNode;
using Lib::Requirements::RequirementType;

namespace utils::requirements
{
namespace
{
// Far more than any sensible record needs. Records can name each other through injections, so all count together.
constexpr int c_maxDepth = 100;
constexpr int c_maxNodes = 10000;

// Stands in while no player is set, so s_player is never null and the checks don't test it.
const PlayerState c_nobody;
const PlayerState* s_player = &c_nobody;
int s_depth = 0;
int s_nodes = 0; // since the outermost record

bool CheckBasicCondition(RequirementCondition condition, int64_t actual, int64_t value)
{
    switch (condition)
    {
    case RequirementCondition::Equal:
        return actual == value;
    case RequirementCondition::Less:
        return actual < value;
    case RequirementCondition::LessEqual:
        return actual <= value;
    case RequirementCondition::Greater:
        return actual > value;
    case RequirementCondition::GreaterEqual:
        return actual >= value;
    default:
        return QX_ASSERT(false, "bad requirement basic condition");
    }
}

bool Fail(const char* report)
{
    return QX_ASSERT(false, "%s", report);
}

/// One operand of a node, looked up among the record's arguments.
class Operand
{
public:
    // Index 1 is the first argument. An index past the end marks the operand as damaged, which
    // keeps it apart from an absent one: IsMet accepts any value for the absent one and none for
    // the damaged one.
    Operand(const Lib::Requirements::Requirements& record, uint16_t index)
    {
        if (index == 0)
            return;
        const auto* arguments = record.arguments();
        if (arguments && index <= arguments->size())
            m_argument = arguments->Get(index - 1u);
        else
            m_damaged = !Fail("requirement argument out of range");
    }

    // Condition, Value and Id dereference the argument, so ask this or NamesValue before using
    // them.
    explicit operator bool() const { return m_argument != nullptr; }
    RequirementCondition Condition() const { return m_argument->condition(); }
    int64_t Value() const { return m_argument->value(); }

    /// Whether it stands for its value, as an id does, and not for a comparison.
    bool NamesValue() const
    {
        // True when the condition has no bit that Value lacks, so a condition of zero passes as
        // well.
        return m_argument && (int(Condition()) | int(RequirementCondition::Value)) == int(RequirementCondition::Value);
    }
    int Id() const { return int(Value()); }

    /// Whether a value meets it; every value meets an absent operand.
    bool IsMet(int64_t actual) const
    {
        if (!m_argument)
            return !m_damaged;
        if (Condition() < RequirementCondition::Equal || Condition() > RequirementCondition::GreaterEqual)
            return !Fail("bad requirement condition");
        return CheckBasicCondition(Condition(), actual, Value());
    }

private:
    const RequirementArgument* m_argument = nullptr;
    bool m_damaged = false;
};

/// Whether a count meets an operand whose lowest bits hold something else.
bool MeetsPacked(const Operand& packed, int bits, int64_t count)
{
    // With 8 bits, a packed value of 1283 is 5 * 256 + 3, so the count is compared with 5 and the
    // 3 is ignored. The operand must be present.
    return CheckBasicCondition(packed.Condition(), count, packed.Value() >> bits);
}

/// A node with its operands.
class Node
{
public:
    Node(const Lib::Requirements::Requirements& record, const RequirementNode& node) : m_record(record), m_node(node) {}

    bool Check() const;

private:
    Operand First() const { return {m_record, m_node.first()}; }
    Operand Second() const { return {m_record, m_node.second()}; }
    Operand Third() const { return {m_record, m_node.third()}; }

    bool CheckOr() const;
    bool CheckAnd() const;
    bool CheckPlayer() const;
    bool CheckBuilding() const;
    bool CheckResource() const;
    bool CheckCell() const;
    bool CheckEmptyCell() const;
    bool CheckProduction() const;
    bool CheckUnit() const;
    bool CheckMission() const;
    bool CheckLanguage() const;
    bool CheckVersion() const;
    bool CheckArtefact() const;
    bool CheckPlatform() const;

    // Both refer into the caller's record, which must outlive the node; CheckRequirement uses a
    // node for a single Check.
    const Lib::Requirements::Requirements& m_record;
    const RequirementNode& m_node;
};

bool CheckRequirement(const Lib::Requirements::Requirements& record, uint16_t index)
{
    const auto* nodes = record.nodes();
    // nodes isn't tested for null here because MeetsRequirements has done so before the first
    // call.
    if (index == 0 || index > nodes->size())
        return Fail("requirement node out of range");
    // An Or node that names itself three times runs 100 levels deep, and the next call is refused.
    // Setting s_nodes to its limit then makes the waiting siblings fail at once; otherwise each
    // level would try its other two branches down to the same depth.
    if (s_depth >= c_maxDepth || s_nodes >= c_maxNodes)
    {
        if (s_nodes < c_maxNodes)
            Fail("requirement never ends");
        s_nodes = c_maxNodes; // ends all that still waits, in silence
        return false;
    }
    ++s_depth;
    ++s_nodes;
    const bool met = Node(record, *nodes->Get(index - 1u)).Check();
    --s_depth;
    return met;
}

bool Node::Check() const
{
    switch (m_node.type())
    {
    case RequirementType::Or:
        return CheckOr();
    case RequirementType::And:
        return CheckAnd();
    case RequirementType::Player:
        return CheckPlayer();
    case RequirementType::Building:
        return CheckBuilding();
    case RequirementType::Resource:
        return CheckResource();
    case RequirementType::Cell:
        return CheckCell();
    case RequirementType::EmptyCell:
        return CheckEmptyCell();
    case RequirementType::Production:
        return CheckProduction();
    case RequirementType::Unit:
        return CheckUnit();
    case RequirementType::Mission:
        return CheckMission();
    case RequirementType::Language:
        return CheckLanguage();
    case RequirementType::Version:
        return CheckVersion();
    case RequirementType::Injection:
        // Here first is passed on as the injection's own number, not looked up among the
        // arguments.
        return s_player->MeetsInjection(m_node.first());
    case RequirementType::Artefact:
        return CheckArtefact();
    case RequirementType::Platform:
        return CheckPlatform();
    }
    return !Fail("Requirement has unknown type");
}

bool Node::CheckOr() const
{
    bool met = false;
    // Doesn't stop at the first child that is met: each one named is evaluated and counts towards
    // the limits. Without children the result is false.
    for (uint16_t node : {m_node.first(), m_node.second(), m_node.third()})
        met |= node != 0 && CheckRequirement(m_record, node);
    return met;
}

bool Node::CheckAnd() const
{
    bool met = true;
    // Absent children count as met, so a node without any is true. As in CheckOr, a failed child
    // doesn't stop the others.
    for (uint16_t node : {m_node.first(), m_node.second(), m_node.third()})
        met &= node == 0 || CheckRequirement(m_record, node);
    return met;
}

bool Node::CheckPlayer() const
{
    // Second and third both test the account age, so together they can give a range, such as at
    // least 3 and less than 7.
    return First().IsMet(s_player->GetCastleLevel()) && Second().IsMet(s_player->GetAccountAge()) &&
           Third().IsMet(s_player->GetAccountAge());
}

bool Node::CheckBuilding() const
{
    const Operand type = First();
    const Operand level = Third();
    // Only a named type of 1 or more is fetched by type; otherwise the buildings on the map are
    // all tested against the operand.
    const bool exact = type.NamesValue() && type.Value() >= 1;
    const auto candidates = exact ? s_player->GetBuildingsOfType(type.Id()) : s_player->GetBuildingsOnMap();
    int64_t count = std::ranges::count_if(candidates, [&](const PlayerState::Building& building) {
        return (exact || type.IsMet(building.typeId)) && level.IsMet(building.level);
    });

    const Operand amount = Second(); // with a resource in the lowest bits, which counts too
    // Without an amount one match is enough. IsMet(0) is true for an absent amount and false for a
    // damaged one.
    if (!amount)
        return amount.IsMet(0) && count > 0;
    // An amount of 131079 is 2 * 65536 + 7: with GreaterEqual, one matching building and one unit
    // of resource 7 meet it together. Resource 0 adds nothing.
    if (const int resource = int(amount.Value() & 0xFFFF))
        count += s_player->GetResource(resource);
    return MeetsPacked(amount, 16, count);
}

bool Node::CheckResource() const
{
    if (!First().NamesValue() || !Second())
        return Fail("resource requriement could not read id value or amount");
    return Second().IsMet(s_player->GetResource(First().Id()));
}

bool Node::CheckCell() const
{
    const Operand cell = Third();
    if (!cell.NamesValue() || !First())
        return Fail("cell requriement could not read x, y value or buildingId");
    // The lowest byte is x and the rest is y, so 1283 (0x0503) means x 3, y 5. An empty cell never
    // meets the node.
    const auto building = s_player->GetBuildingAtPos(int(cell.Value() & 0xFF), int(cell.Value() >> 8));
    return building && First().IsMet(building->typeId) && Second().IsMet(building->level);
}

bool Node::CheckEmptyCell() const
{
    if (!First().NamesValue() || !Second())
        return Fail("empty cell requriement could not read coordinates or amount");
    // Without a home map the answer is no, even for an amount that zero free cells would meet.
    if (!s_player->HasHomeMap())
        return false;

    // The bytes from the lowest up are left, bottom, width and height. 0x02030504 covers x 4 to 6
    // and y 5 to 6, six cells, as right and top are exclusive.
    const auto part = [&](int index) { return int(First().Value() >> (8 * index) & 0xFF); };
    const int left = part(0);
    const int bottom = part(1);
    const int right = left + part(2);
    const int top = bottom + part(3);
    int free = 0;
    for (int x = left; x < right; ++x)
    {
        for (int y = bottom; y < top; ++y)
            free += s_player->GetBuildingAtPos(x, y) ? 0 : 1;
    }
    return Second().IsMet(free);
}

bool Node::CheckProduction() const
{
    if (!First().NamesValue() || !Second())
        return Fail("production requriement could not read id value or amount");
    // Adds up the volume of all buildings of the type; with none it is 0, which an amount such as
    // "less than 5" still accepts.
    int64_t volume = 0;
    for (const PlayerState::Building& building : s_player->GetBuildingsOfType(First().Id()))
        volume += building.volume;
    return Second().IsMet(volume);
}

bool Node::CheckUnit() const
{
    enum Flags
    {
        Strict = 0x01, // no other unit may be there
        Planned = 0x02,
        WithoutArmy1 = 0x08,
        WithoutArmy2 = 0x10,
        WithoutUnits = 0x20
    };
    const Operand unit = First();
    const Operand level = Second();
    const Operand amount = Third(); // with the flags in the lowest bits
    const int flags = amount ? int(amount.Value() & 0xFF) : 0;
    const bool exact = unit.NamesValue() && !(flags & Strict);
    // For a named unit with a level only that level counts; the amount and the armies are not
    // looked at.
    if (exact && level)
        return level.IsMet(s_player->GetUnitLevel(unit.Id()));

    int64_t count = 0;
    bool othersThere = false;
    const auto add = [&](int unitId, int units) {
        // Entries with a count of zero don't make another unit present, so they can't break
        // Strict.
        if (exact ? unitId == unit.Id() : unit.IsMet(unitId))
            count += units;
        else
            othersThere |= units > 0;
    };
    const auto addArmy = [&](int army) {
        for (const PlayerState::ArmyUnit& entry : s_player->GetArmy(army))
            add(entry.unitId, flags & Planned ? entry.planned : entry.ready);
    };
    if (!(flags & WithoutArmy1))
        addArmy(1);
    // The second army counts only when the unit is not a single named one.
    if (!(flags & WithoutArmy2) && !exact)
        addArmy(2);
    if (!(flags & WithoutUnits))
    {
        for (const auto& [unitId, units] : s_player->GetUnits())
            add(unitId, units);
    }
    if (flags & Strict && othersThere)
        return false;
    // An amount of 770 is 3 * 256 + 2: the count is compared with 3, and flag 2 makes the armies
    // give their planned numbers. An absent amount accepts any count, even 0.
    return amount ? MeetsPacked(amount, 8, count) : amount.IsMet(count);
}

bool Node::CheckMission() const
{
    if (!First().NamesValue())
        return Fail("mission requriement could not read id value");
    const std::optional<int> stars = s_player->GetMissionStars(First().Value());
    // A mission without a star result fails even when no star count is asked for; a result of 0
    // stars passes then.
    return stars && Second().IsMet(*stars);
}

bool Node::CheckLanguage() const
{
    using Lib::Requirements::ClientLang;
    // The unsigned cast turns negative values into huge ones, so one comparison covers both ends
    // of the range.
    if (!First().NamesValue() || uint64_t(First().Value()) > uint64_t(ClientLang::MAX))
        return Fail("language requriement could not read value");
    const Localization* texts = Localization::Current();
    return texts && texts->GetCurrentLanguage() == EnumNameClientLang(ClientLang(First().Value()));
}

bool Node::CheckVersion() const
{
    if (!First())
        return Fail("version requriement could not read value");
    const auto required = uint32_t(First().Value()) & 0xFFFFFF; // major in the lowest byte
    DeviceInfoManager& device = DeviceInfoManager::Instance();
    // Puts major highest, so that comparing two packed numbers compares versions. A required 1025
    // is major 1, minor 4 and no patch; it packs to 66560, and so does a device at 1.4.7, which
    // makes them equal.
    const auto pack = [&](int major, int minor, int patch) {
        // A part that isn't required counts on neither side.
        const int64_t first = required & 0xFF ? major : 0;
        const int64_t second = required >> 8 & 0xFF ? minor & 0xFF : 0;
        const int64_t third = required >> 16 ? patch & 0xFF : 0;
        return first << 16 | second << 8 | third;
    };
    return CheckBasicCondition(First().Condition(),
                               pack(device.GetVersion1(), device.GetVersion2(), device.GetVersion3()),
                               pack(int(required & 0xFF), int(required >> 8 & 0xFF), int(required >> 16)));
}

bool Node::CheckArtefact() const
{
    const Operand id = First();
    const Operand amount = Second();
    const Operand level = Third();
    const std::set<int> artefacts = s_player->GetArtefacts();
    const std::map<int, int> relics = s_player->GetRelics();

    if (id.NamesValue())
    {
        const auto relic = relics.find(id.Id());
        const bool hasRelic = relic != relics.end();
        // A level is tested against the relic's, or against 0 when it isn't held; artefacts count
        // only when no level is asked for.
        const bool owned = level ? level.IsMet(hasRelic ? relic->second : 0)
                                 : level.IsMet(0) && (hasRelic || artefacts.contains(id.Id()));
        // The amount only says whether owning is wanted. An absent one accepts 1, so the item must
        // be there; "equal to 0" refuses 1, so it must not.
        return owned == amount.IsMet(1);
    }

    const bool anything = !id && !level;
    int64_t count = 0;
    // With only a level given, artefacts are left out, as the set holds no levels for them.
    if (id || anything)
        count += std::ranges::count_if(artefacts, [&](int artefact) { return id.IsMet(artefact); });
    count += std::ranges::count_if(
        relics, [&](const auto& relic) { return id.IsMet(relic.first) && level.IsMet(relic.second); });
    // Without an amount at least one match is needed, except when id and level are absent too:
    // then even a count of 0 passes.
    return amount || anything ? amount.IsMet(count) : amount.IsMet(count) && count > 0;
}

bool Node::CheckPlatform() const
{
    if (!First().NamesValue() || uint64_t(First().Value()) > 1)
        return Fail("platform requriement could not read value");
    // The values 0 and 1 are both accepted as well formed, but only 1 is met.
    return First().Value() == 1;
}
} // namespace

void SetPlayerState(const PlayerState* state)
{
    // Keeps the pointer, so the state must live until another one or null is set.
    s_player = state ? state : &c_nobody;
}

bool MeetsRequirements(const Lib::Requirements::Requirements* requirements)
{
    const auto* nodes = requirements ? requirements->nodes() : nullptr;
    if (!nodes || nodes->size() == 0)
        return true;
    // A call made from within a check, as an injection may do, goes on with the running count, so
    // records that name each other still reach the limit.
    if (s_depth == 0)
        s_nodes = 0;
    return CheckRequirement(*requirements, uint16_t(nodes->size()));
}
} // namespace utils::requirements
