/*
 * Splits the records of the current section into open and paid ones and lists one of the two
 * groups. Choosing a row replaces this window with the debt's detail.
 */
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { DebtPanel } from "../debtPanel";
import { debtSectionTexts } from "../overview/sectionTexts";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { summarizeDebts } from "../records/debtSummaries";
import { listSectionRecords } from "../records/sectionRecords";
import { DebtRow } from "./DebtRow";

interface DebtListDialogProps {
  panel: DebtPanel;
  view: "active" | "history";
}

/** Lists all open or all paid debts of the side that is shown. */
export function DebtListDialog({ panel, view }: DebtListDialogProps) {
  const { section, show } = panel;
  // The section is picked before the split, so debts and charges never mix in one list.
  const { activeDebts, paidDebts } = summarizeDebts(listSectionRecords(panel.records, section));
  const isHistory = view === "history";
  const records = isHistory ? paidDebts : activeDebts;
  // A row closes the list and opens the detail in a single change. Both windows use the same back
  // priority, 930, so they aren't meant to lie over each other.
  return (
    <QuorviModal
      isOpen
      title={isHistory ? "Historial" : debtSectionTexts[section].list}
      backLayerId="finance:debt-list"
      backLayerLabel={section === "charges" ? "Lista cobros" : "Lista deudas"}
      backLayerPriority={930}
      onClose={() => show({ list: null })}
    >
      {records.length > 0 ? (
        <ul>
          {records.map((record) => (
            <DebtRow
              key={record.id}
              record={record}
              note={isHistory ? debtSectionTexts[section].settled : describeRest(record)}
              onOpen={() => show({ list: null, detailId: record.id })}
            />
          ))}
        </ul>
      ) : (
        <EmptyPlace text="No hay registros para mostrar." />
      )}
    </QuorviModal>
  );
}

/**
 * Open debts are described by what remains, such as "4 cuotas restantes", or as freely paid. In
 * the history the section's own text for settled debts takes this place.
 */
const describeRest = ({ installmentsEnabled, remainingInstallments }: FinanceDebtRecord): string =>
  installmentsEnabled ? `${remainingInstallments} cuotas restantes` : "Abonos libres";
