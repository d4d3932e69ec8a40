import { useEffect, useState } from "react";

/** As long as people take from seeing a button to pressing it, or to press it twice. */
const SETTLE_MS = 400;

/**
 * False for a moment after a list opens or changes. A press at that moment was meant for what stood there before, and
 * must not answer or delete what has taken its place.
 */
export function useIsSettled(shown: string): boolean {
  const [settled, setSettled] = useState<string>();
  useEffect(() => {
    const timer = setTimeout(() => setSettled(shown), SETTLE_MS);
    return () => clearTimeout(timer);
  }, [shown]);
  return settled === shown;
}
