import { type TouchEvent, useRef } from "react";
import { closeThread, useChatStore } from "../app/chatState";

const GIVE_UP_PX = 32;
const FAR_ENOUGH_PX = 90;
const DOMINANCE = 1.4;
/** Elements where swiping has another meaning. */
const TAKEN = 'textarea, input, button, a, [data-chat-composer="true"]';

/**
 * Closes the conversation when a finger swipes from the left half of the screen to the right. Does nothing while the
 * person has begun to write a message.
 */
export function useSwipeAway() {
  const store = useChatStore();
  const start = useRef<{ x: number; y: number }>(null);
  const measure = ({ changedTouches }: TouchEvent) => {
    const finger = changedTouches[0];
    if (!finger || !start.current) return null;
    return { right: finger.clientX - start.current.x, down: Math.abs(finger.clientY - start.current.y) };
  };
  return {
    onTouchStart({ touches, target }: TouchEvent) {
      const finger = touches[0];
      const isTaken = target instanceof Element && target.closest(TAKEN) !== null;
      const isFree = touches.length === 1 && !isTaken && store.getState().composerText === "";
      const isFromLeft = finger !== undefined && finger.clientX < innerWidth / 2;
      start.current = isFree && isFromLeft ? { x: finger.clientX, y: finger.clientY } : null;
    },
    onTouchMove(event: TouchEvent) {
      const way = measure(event);
      if (way && way.down > GIVE_UP_PX && way.down > Math.abs(way.right)) start.current = null;
    },
    onTouchEnd(event: TouchEvent) {
      const way = measure(event);
      start.current = null;
      // The finger was holding a message and moved on to the menu that this opened.
      if ("messageContextMenu" in store.getState().overlays) return;
      if (way && way.right > FAR_ENOUGH_PX && way.right > DOMINANCE * way.down) closeThread(store);
    },
    onTouchCancel() {
      start.current = null;
    },
  };
}
