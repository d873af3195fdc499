/*
 * Guards a walk through nested clips: once the budgets or the depth run out, entering fails until
 * the path is empty again.
 */
#include "common/RSX/RSXClipPath.h"

#include "common/RSX/RSXModel.h"
#include "common/utils/Assert.h"

#include <algorithm>

namespace RSX
{
bool ClipPath::Enter(const Clip& clip, const char* modelName)
{
    if (m_clips.empty())
    {
        m_left = m_maxClips;
        BeginFrame();
        m_givenUp = false;
    }
    if (m_givenUp)
        return false;

    m_givenUp = !QX_ASSERT(m_left > 0 && m_leftInFrame > 0 && m_clips.size() < c_maxDepth,
                           "Too many nested clips. Model %s, clip %s", modelName, clip.name.c_str());
    if (m_givenUp)
        return false;
    --m_left;
    --m_leftInFrame;

    // Compared by address: a clip may stand beside itself but not below itself. This refusal uses
    // up budget, yet the walk goes on.
    const bool isOnPath = std::find(m_clips.begin(), m_clips.end(), &clip) != m_clips.end();
    if (!QX_ASSERT(!isOnPath, "Clip contains itself. Model %s, clip %s", modelName, clip.name.c_str()))
        return false;
    m_clips.push_back(&clip);
    return true;
}
} // namespace RSX
