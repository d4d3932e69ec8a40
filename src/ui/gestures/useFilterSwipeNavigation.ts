/*
 * Ties one swipe controller to a component for its whole life: the returned props hand it presses
 * and clicks, and it reads the options and the list's element through refs when it needs them.
 * Separately, a change of the active filter scrolls its chip to the middle of the strip.
 */
import {
  type MouseEvent,
  type PointerEvent,
  type TouchEvent,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { createFilterSwipe, type FilterSwipeOptions } from "./filterSwipe";
import { hasPointerEvents } from "./longPressInput";
import { selectByValue, selectReorderScroll } from "./reorderMarkup";

interface FilterSwipeNavigationOptions extends FilterSwipeOptions {
  /** The strip of chips: the value of its `data-quorvi-reorder-scroll`. Each chip carries `data-quorvi-filter-option`. */
  listId: string;
}

/**
 * Lets a person swipe through the filters of a list:
 *
 *   const { transitionTargetRef, ...swipeProps } = useFilterSwipeNavigation({ … });
 *   <main {...swipeProps}> … <ul ref={transitionTargetRef} data-quorvi-filter-transition-content>
 */
export function useFilterSwipeNavigation(options: FilterSwipeNavigationOptions) {
  const { listId, activeId } = options;
  const transitionTargetRef = useRef<HTMLDivElement & HTMLUListElement>(null);
  const latestOptions = useRef(options);
  // Runs after each render: the controller is made only once and would otherwise keep the items
  // and callbacks of the first one.
  useLayoutEffect(() => {
    latestOptions.current = options;
  });
  const [swipe] = useState(() =>
    createFilterSwipe(
      () => latestOptions.current,
      () => transitionTargetRef.current,
    ),
  );
  useEffect(() => swipe.dispose, [swipe]);

  useEffect(() => {
    const frame = requestAnimationFrame(() => {
      const chip = `${selectReorderScroll(listId)} ${selectByValue("data-quorvi-filter-option", activeId)}`;
      document.querySelector(chip)?.scrollIntoView({ inline: "center", block: "nearest", behavior: "smooth" });
    });
    // If the filter changes again before the frame comes, only the newer chip is scrolled to.
    return () => cancelAnimationFrame(frame);
  }, [listId, activeId]);

  return {
    transitionTargetRef,
    "data-quorvi-filter-swipe": "true",
    style: { touchAction: "pan-y" },
    onPointerDown: ({ nativeEvent }: PointerEvent) => swipe.begin(nativeEvent),
    onTouchStart: ({ nativeEvent }: TouchEvent) => {
      // Browsers with pointer events send both kinds for one finger, which would begin the swipe
      // twice.
      if (!hasPointerEvents()) swipe.begin(nativeEvent);
    },
    // The capture phase comes before the click handlers of the elements inside.
    onClickCapture: (event: MouseEvent) => swipe.swallowClick(event),
  } as const;
}
