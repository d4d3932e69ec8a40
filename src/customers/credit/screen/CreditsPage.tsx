import { PencilLine } from "lucide-react";
import { useDeferredValue, useMemo, useState } from "react";
import { EmptyList, type ListCompleteness } from "../../../ui/EmptyList";
import { EmptyPlace, showAll } from "../../../ui/EmptyPlace";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { CardList } from "../../../ui/longList/CardList";
import {
  type CreditEntry,
  type CreditLists,
  createCreditReader,
  createDayFilter,
  listCredits,
  sumOwed,
} from "../creditList";
import type { CreditPaymentShell, CreditRecord } from "../paymentActions";
import { CreditSheets, NO_SHEETS, type OpenSheets } from "./CreditSheets";
import { type CreditFilters, CreditsHeader, NO_FILTERS } from "./CreditsHeader";
import { LayawayCard } from "./LayawayCard";
import { type CashDrawers, usePayments } from "./usePayments";

interface CreditsPageProps extends CreditLists {
  getPaymentShell: () => CreditPaymentShell;
  /** The name of the account that the till uses for transfers. */
  transferAccountName: string;
  /** Where cash may lie that a colleague took. */
  cashDrawers?: CashDrawers;
  /** As YYYY-MM-DD. */
  today: string;
  creditsOnDevice: ListCompleteness;
  showNotification: ShowNotification;
  /** Opens the goods in the sale screen's cart. Only for administrators. */
  onEditLayawayOrder?: (layaway: CreditRecord, order: CreditRecord | null) => unknown;
  /** Opens the sale's window for what is no product: there people note what was owed before they had this page. Only with a cart. */
  onAddManualItem?: () => void;
  /** Opens the order on the page of orders. */
  onOpenLayawayOrderActions?: (order: CreditRecord) => void;
}

/** Lists what customers owe, since when, and who should be reminded first. */
export function CreditsPage(props: CreditsPageProps) {
  const { layaways, orders, activeCustomers, today, creditsOnDevice } = props;
  const [reader] = useState(createCreditReader);
  const [filters, setFilters] = useState(NO_FILTERS);
  const [sheets, setSheets] = useState(NO_SHEETS);
  const show = (change: Partial<OpenSheets>) => setSheets((before) => ({ ...before, ...change }));
  const payments = usePayments(props.getPaymentShell, props);

  const entries = useMemo(
    () => reader.read({ layaways, orders, activeCustomers }),
    [reader, layaways, orders, activeCustomers],
  );
  const { listed, found, owed } = useFoundCredits(reader, entries, filters, today);
  return (
    <div data-quorvi-credits-root="true" className="mx-auto flex max-w-7xl flex-col gap-4 p-3 sm:p-4">
      <CreditsHeader
        filters={filters}
        onFilter={setFilters}
        shownCount={found.length}
        count={listed.length}
        owed={creditsOnDevice === "whole" ? owed : undefined}
      />
      {found.length === 0 && (
        <EmptyList completeness={creditsOnDevice} loadingText="Cargando fiados...">
          {entries.length > 0 || !props.onAddManualItem ? (
            <EmptyPlace
              text="No hay fiados en este filtro."
              action={entries.length > 0 && showAll(() => setFilters({ ...NO_FILTERS, tab: "all" }))}
            />
          ) : (
            <EmptyPlace
              title="No hay fiados en este filtro."
              text="¿Ya te debían? Anótalo con «Registro manual» y cóbralo como «Fiado». Escribe lo mismo en «Costo» y en «Venta»: así no cuenta como ganancia."
              action={{ label: "Registro manual", icon: PencilLine, open: props.onAddManualItem }}
            />
          )}
        </EmptyList>
      )}
      <CardList items={found} readKey={({ layaway }) => layaway.id}>
        {(entry) => (
          <LayawayCard
            entry={payments.foresee(entry)}
            today={today}
            payments={payments}
            show={show}
            onEditLayawayOrder={props.onEditLayawayOrder}
          />
        )}
      </CardList>
      <CreditSheets {...props} sheets={sheets} show={show} entries={entries} payments={payments} />
    </div>
  );
}

/** Shows typed letters first and searches the long list afterwards. */
function useFoundCredits(
  reader: ReturnType<typeof createCreditReader>,
  entries: readonly CreditEntry[],
  filters: CreditFilters,
  today: string,
) {
  const { tab, start, end } = filters;
  const text = useDeferredValue(filters.text);
  const listed = useMemo(() => listCredits(entries, tab, today), [entries, tab, today]);
  const found = useMemo(
    () => reader.search(listed, text, undefined, createDayFilter({ start, end })),
    [reader, listed, text, start, end],
  );
  return { listed, found, owed: useMemo(() => sumOwed(found), [found]) };
}
