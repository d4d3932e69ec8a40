import type { KeyboardEvent } from "react";

/**
 * "Enter" in a sheet's search chooses the only thing that it found. Of several it leads to the first, which puts a phone's
 * keyboard away.
 */
export function chooseFound<Item>(
  event: KeyboardEvent<HTMLInputElement>,
  found: readonly Item[],
  choose: (item: Item) => void,
): void {
  if (event.key !== "Enter") return;
  event.preventDefault();
  const [first] = found;
  if (first !== undefined && found.length === 1) choose(first);
  else event.currentTarget.closest('[role="dialog"]')?.querySelector<HTMLElement>("li button:enabled")?.focus();
}
