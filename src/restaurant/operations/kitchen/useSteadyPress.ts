import { useLayoutEffect, useRef } from "react";

/** The longest time between the presses of a double tap, also by a hand that shakes off water. */
const DOUBLE_TAP_MS = 600;

/**
 * Ignores presses right after a button has changed its meaning. Somebody who aimed at "Iniciar" hasn't read "Lista"
 * yet.
 */
export function useSteadyPress(state: string) {
  const steady = useRef({ state, changedAt: Number.NEGATIVE_INFINITY });
  useLayoutEffect(() => {
    if (steady.current.state !== state) steady.current = { state, changedAt: performance.now() };
  }, [state]);
  return <Result>(press: () => Result): Result | undefined =>
    performance.now() - steady.current.changedAt < DOUBLE_TAP_MS ? undefined : press();
}
