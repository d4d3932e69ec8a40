import type { DebtPanel } from "./debtPanel";

/** What lies open over the map of debts. The later ones lie over the earlier, as "back" closes them. */
export function DebtWindows({ panel: _ }: { panel: DebtPanel }) {
  return null;
}
