import { useLayoutEffect, useRef } from "react";

/** From one press of a double tap to the other, also by a hand that shakes off water. */
const DOUBLE_TAP_MS = 600;

/**
 * For buttons that say something else once the state changes. Whoever aimed at "Iniciar" hasn't read "Lista" yet: until they
 * can have, a press does nothing.
 */
export function useSteadyPress(state: string) {
  const steady = useRef({ state, changedAt: Number.NEGATIVE_INFINITY });
  useLayoutEffect(() => {
    if (steady.current.state !== state) steady.current = { state, changedAt: performance.now() };
  }, [state]);
  return <Result>(press: () => Result): Result | undefined =>
    performance.now() - steady.current.changedAt < DOUBLE_TAP_MS ? undefined : press();
}
