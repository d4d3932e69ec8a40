import type { KeyboardEvent } from "react";

const STEPS: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

/**
 * Arrows choose the next button of a group, Home and End its first and last. For Tab the group is one stop, as the browser's
 * own radio buttons are: the chosen button alone has `tabIndex` 0.
 */
export function moveByArrows(event: KeyboardEvent<HTMLElement>): void {
  const buttons = [...event.currentTarget.querySelectorAll<HTMLButtonElement>("button:enabled")];
  const target = findTarget(event.key, buttons.indexOf(event.target as HTMLButtonElement), buttons.length);
  const button = buttons[target];
  if (!button || event.altKey || event.ctrlKey || event.metaKey) return;
  event.preventDefault();
  button.focus();
  button.click();
}

function findTarget(key: string, index: number, count: number): number {
  if (key === "Home") return 0;
  if (key === "End") return count - 1;
  const step = STEPS[key];
  return step === undefined || index < 0 ? -1 : (index + step + count) % count;
}
