import { useRef, useState } from "react";

interface ClickGuardOptions {
  blocked?: boolean;
  /** If false, a promise doesn't make the button busy. */
  enabled?: boolean;
}

/** Ignores further clicks while the promise of one runs, so that a double tap on "Cobrar" charges once. */
export function useClickGuard<ClickEvent>(
  onClick: ((event: ClickEvent) => unknown) | undefined,
  { blocked = false, enabled = true }: ClickGuardOptions = {},
) {
  const [pending, setPending] = useState(false);
  /** A ref is up to date at once, and a state only when the button is drawn again. */
  const isPending = useRef(false);
  const mark = (isRunning: boolean) => {
    isPending.current = isRunning;
    setPending(isRunning);
  };

  const handleClick = (event: ClickEvent): unknown => {
    if (blocked || isPending.current) return undefined;
    const result = onClick?.(event);
    if (!enabled || !isPromise(result)) return result;
    mark(true);
    const finish = () => mark(false);
    result.then(finish, finish);
    return result;
  };
  return { pending, handleClick };
}

function isPromise(value: unknown): value is PromiseLike<unknown> {
  return typeof value === "object" && value !== null && "then" in value && typeof value.then === "function";
}
