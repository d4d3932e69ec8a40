/*
 * Shows the sales of a finance period in a modal, with optional filters, three summary tiles and a
 * list that is either cards or a table. Filters and the unfolded sale live in a store that belongs
 * to the panel, while only the visibility of the filter fields is local. A change of filter goes
 * into the store, useSalesHistory turns the filters and the period into rows and a summary, and
 * both are drawn from there. Opening a sale goes through the panel's show, which puts up the
 * detail window.
 */
import { ListFilter } from "lucide-react";
import { memo, useCallback, useState } from "react";
import { useStore } from "zustand";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { CardList } from "../../../ui/longList/CardList";
import { LongTable } from "../../../ui/longList/LongTable";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { ScreenLoading } from "../../../ui/ScreenLoading";
import { useIsRoomyScreen } from "../../../ui/useIsWideScreen";
import type { FinanceSale } from "../../records/financeRecord";
import { AmountTiles } from "../dialogs/AmountTiles";
import type { FinancePanel } from "../financePanel";
import { FINANCE_PERIOD_LABELS, type FinancePeriod, formatFinancePeriodCaption } from "../periods";
import { FinanceSaleCard } from "./FinanceSaleCard";
import { FinanceSaleTableRow, listSaleHeadings, SALE_COLUMNS } from "./FinanceSaleTableRow";
import { SalesFilterPanel } from "./SalesFilterPanel";
import type { SaleEntryProps } from "./saleEntry";
import { getSaleTexts } from "./saleTexts";
import { useSalesHistory } from "./useSalesHistory";

/** Lists the sales behind a period's profit. */
export function SalesHistoryDialog({ panel, period }: { panel: FinancePanel; period: FinancePeriod }) {
  const { shell, figures, windows, salesHistoryView, show } = panel;
  const { restaurantMode } = shell.settings;
  const texts = getSaleTexts(restaurantMode);
  // Local on purpose of scope: the fields start folded each time the dialog is mounted, even if
  // the store still holds filters, and the number on the button then tells that some are active.
  const [isFiltering, setIsFiltering] = useState(false);
  // Read without a selector, so every change of the store draws this dialog again. The memoised
  // SaleRows keeps that cheap.
  const { filters, expandedSaleId } = useStore(salesHistoryView);
  // An unused filter is an empty string and so isn't counted. A first day and a customer make 2,
  // shown as "Filtrar (2)".
  const activeFilterCount = Object.values(filters).filter(Boolean).length;
  const { rows, summary, isReading } = useSalesHistory(panel, { period, filters, isFiltering });
  // Compares with the id in the store and not with one from the render, so the callback needn't
  // change when a row unfolds, and the memoised rows stay as they are. Pressing the unfolded sale
  // again stores "", which means none; pressing another replaces it, so at most one is unfolded.
  // The store merges the result, which leaves the filters alone.
  const toggleSale = useCallback(
    (id: string) =>
      salesHistoryView.setState(({ expandedSaleId }) => ({ expandedSaleId: expandedSaleId === id ? "" : id })),
    [salesHistoryView],
  );
  // Kept stable for the same reason: a new function on each render would defeat the memo of
  // SaleRows.
  const openSale = useCallback((sale: FinanceSale) => show({ saleDetail: sale }), [show]);
  const close = () => {
    // Both windows reopen for somebody who returns from a customer's page, and "back" then reaches both: with a detail
    // open, it is meant for that one.
    if (!windows.saleDetail) show({ salesHistory: null });
  };
  // Tiles and rows wait until the figures are known in full and the history has stopped reading,
  // so no sum is shown for a period that is only partly loaded. The period and the filters stay in
  // view meanwhile.
  return (
    <QuorviModal
      isOpen
      onClose={close}
      title={texts.historyTitle}
      maxWidth="sm:max-w-6xl"
      mobileFull
      // Always full height: otherwise the filters would move as the list gets shorter with each letter.
      bodyClassName="sm:h-dvh"
      backLayerId="finance:sales-history"
      backLayerLabel={texts.historyLayer}
      backLayerPriority={930}
    >
      <div className="flex flex-col gap-3">
        <div className="flex items-center justify-between gap-3 rounded-card border border-line p-3">
          <p className="min-w-0 text-muted text-small">
            Periodo del historial
            <span className="block font-semibold text-body text-ink">
              {FINANCE_PERIOD_LABELS[period.kind]}: {formatFinancePeriodCaption(period)}
            </span>
          </p>
          <QuorviSecondaryButton
            icon={ListFilter}
            aria-expanded={isFiltering}
            onClick={() => setIsFiltering(!isFiltering)}
            className="shrink-0"
          >
            Filtrar{activeFilterCount > 0 && ` (${activeFilterCount})`}
          </QuorviSecondaryButton>
        </div>
        {isFiltering && (
          <SalesFilterPanel
            filters={filters}
            activeFilterCount={activeFilterCount}
            restaurantMode={restaurantMode}
            onFilter={(changed) => salesHistoryView.setState({ filters: changed })}
            onClose={() => setIsFiltering(false)}
          />
        )}
        {figures.known === "all" && !isReading ? (
          <>
            <AmountTiles
              amounts={{
                [texts.count]: summary.count.toLocaleString("es-CO"),
                [texts.total]: summary.total,
                [texts.profit]: summary.profit,
              }}
            />
            <SaleRows
              rows={rows}
              expandedSaleId={expandedSaleId}
              restaurantMode={restaurantMode}
              onToggle={toggleSale}
              onOpenSale={openSale}
              showNotification={shell.actions.showNotification}
            />
          </>
        ) : (
          <ScreenLoading label="Cargando ventas..." />
        )}
      </div>
    </QuorviModal>
  );
}

/**
 * Leaves out the two props that differ from row to row. SaleRows works those out for each sale and
 * passes the others on unchanged to the card or the table row.
 */
interface SaleRowsProps extends Omit<SaleEntryProps, "sale" | "isExpanded"> {
  rows: readonly FinanceSale[];
  /**
   * Empty when no sale is unfolded.
   */
  expandedSaleId: string;
}

/** Memoised, so that typing into a filter doesn't redraw the rows. */
const SaleRows = memo(function SaleRows({ rows, expandedSaleId, ...entry }: SaleRowsProps) {
  // Must stay above the early return for an empty list, since React needs hooks to run in the same
  // order on every render.
  const isRoomy = useIsRoomyScreen();
  const { restaurantMode } = entry;
  if (rows.length === 0) {
    return <EmptyPlace text={getSaleTexts(restaurantMode).noSales} />;
  }
  // Cards and table rows take the same props, so an unfolded sale stays unfolded when the screen's
  // size switches the layout.
  if (!isRoomy) {
    return (
      <CardList items={rows} readKey={readId}>
        {(sale) => <FinanceSaleCard sale={sale} isExpanded={sale.id === expandedSaleId} {...entry} />}
      </CardList>
    );
  }
  // Headings and columns come from the same module as the row, because all three have to agree on
  // the number and order of cells.
  return (
    <LongTable rows={rows} readKey={readId} headings={listSaleHeadings(restaurantMode)} columns={SALE_COLUMNS}>
      {(sale) => <FinanceSaleTableRow sale={sale} isExpanded={sale.id === expandedSaleId} {...entry} />}
    </LongTable>
  );
});

/**
 * Defined once for the module, so the lists get the same function on every render. It may stand
 * below SaleRows because it is read only when that renders, after the module has loaded.
 */
const readId = ({ id }: FinanceSale) => id;
