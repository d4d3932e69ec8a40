import type { DebtPanel } from "./debtPanel";
import { DebtFormDialog } from "./form/DebtFormDialog";

/** What lies open over the map of debts. The later ones lie over the earlier, as "back" closes them. */
export function DebtWindows({ panel }: { panel: DebtPanel }) {
  const { windows } = panel;
  return <>{windows.form && <DebtFormDialog key={windows.form} panel={panel} />}</>;
}
