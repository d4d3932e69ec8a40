/*
 * Shows the open debts of one side as cards below a filter bar, and keeps the chosen filters for
 * each store and side. The contacts to choose from derive from all records, the cards from the
 * active debts alone. A choice goes through `change` into the filter state, which narrows the
 * cards and is then saved by the effect.
 */
import { useEffect, useMemo, useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { EmptyPlace, showAll } from "../../../ui/EmptyPlace";
import { DebtContactLink } from "../contacts/DebtContactLink";
import type { DebtPanel } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { type DebtFilters, defaultDebtFilters, filterDebts, groupDebtsByContact } from "../records/debtSummaries";
import { readDebtFilters, saveDebtFilters } from "../sync/debtStorage";
import { DebtCard } from "./DebtCard";
import { DebtFilterBar } from "./DebtFilterBar";
import { debtSectionTexts } from "./sectionTexts";

interface DebtRecordsProps {
  panel: DebtPanel;
  /** All debts of the side that is shown, including paid ones. */
  records: readonly FinanceDebtRecord[];
  activeDebts: readonly FinanceDebtRecord[];
}

/** Lists the open debts that the filters leave. Each side has its own filters, so give it a `key`. */
export function DebtRecords({ panel, records, activeDebts }: DebtRecordsProps) {
  const { section, shell } = panel;
  // Paid debts count here too, so a contact filter isn't cleared just because that contact's last
  // open debt was paid.
  const contacts = useMemo(() => groupDebtsByContact(records), [records]);
  // The stored filters are read once, when the component mounts. If the section changed without a
  // new `key`, the old side's filters would stay and the effect would save them under the new
  // side.
  const [filters, setFilters] = useState(() => readDebtFilters(shell.activeStoreId, section));
  const change = (changed: Partial<DebtFilters>) => setFilters((before) => ({ ...before, ...changed }));
  const isContactGone = filters.contactId !== "" && !contacts.some(({ id }) => id === filters.contactId);
  // React allows a component to set its own state while rendering and draws it again at once. The
  // condition keeps this from looping, since the contact is empty the second time. The chosen type
  // is kept.
  if (isContactGone) change({ contactId: "" });
  useEffect(() => saveDebtFilters(shell.activeStoreId, section, filters), [shell.activeStoreId, section, filters]);
  const shown = useMemo(() => filterDebts(activeDebts, filters), [activeDebts, filters]);
  // With no open debt at all, nothing follows the bar, because the message about the filters would
  // blame them for an empty list.
  return (
    <div className="flex flex-col gap-3">
      <DebtFilterBar contacts={contacts} filters={filters} onChange={change} />
      {shown.length > 0 ? (
        <ul className="grid gap-2 md:grid-cols-2 xl:grid-cols-3">
          {shown.map((record) => (
            <RecordCard key={record.id} panel={panel} record={record} />
          ))}
        </ul>
      ) : (
        activeDebts.length > 0 && (
          <EmptyPlace
            text="No hay creditos que coincidan con estos filtros."
            action={showAll(() => setFilters(defaultDebtFilters))}
          />
        )
      )}
    </div>
  );
}

function RecordCard({ panel, record }: { panel: DebtPanel; record: FinanceDebtRecord }) {
  const { installmentsEnabled, installmentAmount, remainingInstallments } = record;
  const texts = debtSectionTexts[panel.section];
  // Counts only for debts that aren't in "credit" mode; that mode has its own text whether or not
  // installments are enabled.
  const simpleKind = installmentsEnabled ? texts.simple : texts.free;
  return (
    <DebtCard panel={panel} record={record}>
      <p className="text-muted text-small">{record.mode === "credit" ? "Credito completo" : simpleKind}</p>
      <DebtContactLink panel={panel} record={record} />
      <dl className="mt-auto flex flex-wrap justify-between gap-x-4 gap-y-1">
        <Figure name="Saldo">{formatMoney(record.currentBalance)}</Figure>
        <Figure name="Cuota">{installmentsEnabled ? formatMoney(installmentAmount) : "Libre"}</Figure>
        <Figure name="Restan">{installmentsEnabled ? remainingInstallments : "Sin cuotas"}</Figure>
      </dl>
    </DebtCard>
  );
}

function Figure({ name, children }: { name: string; children: string | number }) {
  return (
    <div className="min-w-14">
      <dt className="text-muted text-small">{name}</dt>
      <dd className="whitespace-nowrap font-semibold tabular-nums">{children}</dd>
    </div>
  );
}
