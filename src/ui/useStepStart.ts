import { useLayoutEffect, useRef } from "react";

/**
 * The next step of a window begins at its top, however long the last one was, and keys go on there. `root` holds the whole
 * window, `content` the step: it takes a `tabIndex` of -1.
 */
export function useStepStart(step: string) {
  const root = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const shownStep = useRef(step);
  useLayoutEffect(() => {
    if (shownStep.current !== step) {
      root.current?.scrollIntoView({ block: "start" });
      content.current?.focus({ preventScroll: true });
    }
    shownStep.current = step;
  }, [step]);
  return { root, content };
}
