import {
  getAdjacentFilterId,
  getFilterSwipeDirection,
  isFilterSwipeIgnoredTarget,
  MIN_SWIPE_PX,
  SWIPE_DOMINANCE,
  type SwipeDirection,
} from "./filterSwipeRules";
import { followFinger } from "./followFinger";
import type { ClickEvent } from "./longPressClickGuard";
import { type PressEvent, readContact } from "./longPressInput";
import { createSlidingContent } from "./slidingContent";

export interface FilterSwipeOptions {
  /** The filters as they are shown, in their order. */
  items: (string | { id: string })[];
  activeId: string;
  disabled?: boolean;
  minDistance?: number;
  /** How many times farther the finger must go sideways than up or down. */
  dominanceRatio?: number;
  onSelect(id: string, direction: SwipeDirection): void;
}

const CLICK_GUARD_MS = 420;
const GIVE_UP_SHARE = 0.75;
const MIN_FOLLOW_PX = 4;
const FOLLOW_DOMINANCE = 1.05;

/** A finger that moves sideways over a list shows the list of the next filter. */
export function createFilterSwipe(getOptions: () => FilterSwipeOptions, getContent: () => HTMLElement | null) {
  const content = createSlidingContent(getContent);
  let stopFollowing: (() => void) | undefined;
  let swipedAt = Number.NEGATIVE_INFINITY;

  function begin(event: PressEvent): void {
    const { items, disabled } = getOptions();
    const contact = readContact(event);
    // A second finger means something else than a swipe.
    if (stopFollowing) giveUp();
    const canSwipe = !disabled && items.length > 1 && contact.isPrimary && contact.pointerType !== "mouse";
    if (!canSwipe || isFilterSwipeIgnoredTarget(event.target)) return;
    content.stop();
    stopFollowing = followFinger(contact, false, {
      move: (event, point) => move(event, point.x - contact.point.x, point.y - contact.point.y),
      release: giveUp,
      takeOver({ type }) {
        if (type !== "lostpointercapture") giveUp();
      },
    });
  }

  function move(event: PressEvent, deltaX: number, deltaY: number): void {
    const { items, activeId, minDistance = MIN_SWIPE_PX, dominanceRatio = SWIPE_DOMINANCE, onSelect } = getOptions();
    const [sideways, upright] = [Math.abs(deltaX), Math.abs(deltaY)];
    if (upright >= minDistance * GIVE_UP_SHARE && upright > sideways * dominanceRatio) {
      giveUp();
      return;
    }
    if (sideways > MIN_FOLLOW_PX && sideways > upright * FOLLOW_DOMINANCE) content.follow(deltaX);
    const direction = getFilterSwipeDirection(deltaX, deltaY, minDistance, dominanceRatio);
    if (!direction) return;
    swipedAt = performance.now();
    event.stopPropagation();
    const ids = items.map((item) => (typeof item === "string" ? item : item.id));
    const nextId = getAdjacentFilterId(ids, activeId, direction);
    if (!nextId || nextId === activeId) {
      giveUp();
      return;
    }
    drop();
    content.change(direction, () => onSelect(nextId, direction));
  }

  function drop(): void {
    stopFollowing?.();
    stopFollowing = undefined;
  }

  function giveUp(): void {
    drop();
    content.slideBack();
  }

  return {
    begin,
    /** The release of a swipe opens nothing in the list, also where there was no further filter. */
    swallowClick(event: ClickEvent): void {
      if (performance.now() - swipedAt > CLICK_GUARD_MS) return;
      event.preventDefault();
      event.stopPropagation();
    },
    dispose(): void {
      drop();
      content.stop();
    },
  };
}
