import { useRef, useState } from "react";

interface ClickGuardOptions {
  blocked?: boolean;
  /** Without it, a promise doesn't make the button busy. */
  enabled?: boolean;
}

/** While the promise of one click runs, further clicks do nothing: a double tap on "Cobrar" charges once. */
export function useClickGuard<ClickEvent>(
  onClick: ((event: ClickEvent) => unknown) | undefined,
  { blocked = false, enabled = true }: ClickGuardOptions = {},
) {
  const [pending, setPending] = useState(false);
  /** Known at once, where the state comes with the next drawing. */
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
