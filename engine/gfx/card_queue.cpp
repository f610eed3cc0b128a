/*
 * Puts a fence behind each picture given to the card and reports the card as busy until the newest
 * fence is reached.
 */
#include "engine/gfx/card_queue.h"

#include "engine/platform/clock.h"

bool CardQueue::is_busy() {
    if (!picture || life != Card::life || !Card::is_there()) return false;
    const bool was_long = seconds_now() - since > LONG_SECONDS;
    // After ten quick answers in a row the fence isn't asked about until it is more than 0.1 s
    // old; then the count starts from 0 again.
    if (quick >= TRUSTED && !was_long) return false;  // a browser takes its time for the answer
    GLint state = GL_UNSIGNALED;
    GLsizei length = 0;
    glGetSynciv(picture, GL_SYNC_STATUS, 1, &length, &state);
    if (was_long) quick = 0;
    if (state != GL_SIGNALED) return true;
    ++quick;
    glDeleteSync(picture);
    picture = nullptr;
    return false;
}

void CardQueue::picture_given() {
    if (!Card::is_there()) return;
    // A fence from an earlier life went with its card and isn't deleted on the new one.
    if (picture && life == Card::life) glDeleteSync(picture);
    life = Card::life;
    picture = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    since = seconds_now();
}
