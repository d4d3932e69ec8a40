import { followFinger } from "../../ui/gestures/followFinger";
import { armGhostClickGuard } from "../../ui/gestures/ghostClickGuard";
import { type PressEvent, readContact } from "../../ui/gestures/longPressInput";
import type { LongPressContext, LongPressOptions } from "../../ui/gestures/longPressOptions";
import { type ChatStore, openOverlay } from "../app/chatState";
import { findMessage, openMessageMenu } from "./messageActions";

const HOLD_MS = 500;
/** As far a finger may stray that holds a message. Beyond, to the left, it swipes. */
const SWIPE_FROM_PX = 36;
const REPLY_FROM_PX = 60;
const FARTHEST_PX = 90;

/** How far a finger has moved a message to the left, from 0 to 90 pixels. What is mostly upright scrolls. */
export function getSwipeOffset(x: number, y: number): number {
  return -x > SWIPE_FROM_PX && -x > Math.abs(y) ? Math.min(-x, FARTHEST_PX) : 0;
}

/**
 * What a finger does with a message:
 *
 *   held still ── 500 ms ──> its menu
 *      └── moved to the left ──> the bubble follows ── released far enough ──> it is answered
 */
export function createMessageGestures(store: ChatStore): LongPressOptions<LongPressContext> {
  let endSwipe = () => {};

  function followSwipe(event: PressEvent, id: string): void {
    const row = event.currentTarget as HTMLElement;
    const contact = readContact(event);
    let offset = 0;
    const shift = (next: number) => {
      if (next === offset) return;
      offset = next;
      row.toggleAttribute("data-swiped", offset > 0);
      row.style.setProperty("--swipe", String(offset));
    };
    const stopFollowing = followFinger(contact, false, {
      move: (_event, { x, y }) => {
        const next = getSwipeOffset(x - contact.point.x, y - contact.point.y);
        if (next) shift(next);
      },
      release(release) {
        // A mouse would click on what it has dragged.
        if (offset && "pointerId" in release) armGhostClickGuard(release);
        if (offset > REPLY_FROM_PX) replyTo(store, id);
        endSwipe();
      },
      takeOver({ type }) {
        if (type !== "lostpointercapture") endSwipe();
      },
    });
    endSwipe = () => {
      stopFollowing();
      shift(0);
    };
  }

  return {
    source: "chatMessageLongPress",
    delay: HOLD_MS,
    cancelDistance: SWIPE_FROM_PX,
    // Else the buttons in a message would get no clicks.
    disablePointerCapture: true,
    getDebugPayload: ({ id }) => ({ messageId: id }),
    getVisualTarget: () => '[data-quorvi-chat-message-context-menu="true"]',
    onStart({ event, context }) {
      endSwipe();
      if (!isOnSlider(event)) followSwipe(event, context.id ?? "");
    },
    onLongPress({ event, context, point }) {
      endSwipe();
      if (!isOnSlider(event)) openMessageMenu(store, context.id ?? "", point);
    },
    onEnd({ event, wasLongPressed }) {
      // The menu lies under the finger by now, and its click would choose something there.
      if (wasLongPressed && event instanceof PointerEvent) armGhostClickGuard(event);
    },
    onCancel({ reason }) {
      if (reason !== "move") endSwipe();
    },
  };
}

/** There a finger winds a voice note. */
const isOnSlider = ({ target }: PressEvent): boolean => target instanceof HTMLInputElement;

function replyTo(store: ChatStore, id: string): void {
  const message = findMessage(store, id);
  if (message) openOverlay(store, "reply", message);
}
