import { useEffect, useEffectEvent } from "react";
import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import type { DebtPanel } from "../debtPanel";
import { reviewDebtTransferFileText } from "./importDebts";

const IMPORT_EVENT = "quorvi:finance-debt-import-file";

/** Shows the debts of a file that was opened with the application, once, even when it was opened before this page. */
export function useHandedOverFile(panel: DebtPanel): void {
  const review = useEffectEvent((file: unknown) => {
    // Forgotten first, so that no error can bring it up a second time.
    if (window.__quorviPendingFinanceDebtImportFile === file) delete window.__quorviPendingFinanceDebtImportFile;
    const { text, filename } = toFields(file);
    if (toText(text).trim()) reviewDebtTransferFileText(panel, toText(text), toText(filename));
  });
  useEffect(() => {
    const take = (event: Event) =>
      review((event instanceof CustomEvent && event.detail) || window.__quorviPendingFinanceDebtImportFile);
    window.addEventListener(IMPORT_EVENT, take);
    review(window.__quorviPendingFinanceDebtImportFile);
    return () => window.removeEventListener(IMPORT_EVENT, take);
  }, []);
}
