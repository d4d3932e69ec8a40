import { useEffect, useState } from "react";

/** As long as somebody who sees a button goes on to press it, or presses twice. */
const SETTLE_MS = 400;

/**
 * False for a moment after a list opens or changes. Whoever presses just then meant what lay there before, and must not
 * answer or delete what has moved into its place.
 */
export function useIsSettled(shown: string): boolean {
  const [settled, setSettled] = useState<string>();
  useEffect(() => {
    const timer = setTimeout(() => setSettled(shown), SETTLE_MS);
    return () => clearTimeout(timer);
  }, [shown]);
  return settled === shown;
}
