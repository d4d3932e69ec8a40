/*
 * Picks the rows to show from a scanned item, the search term and the status filter, then lays
 * them out as a table on a roomy screen or as cards that open on a smaller one. All of these
 * choices live in the shared state, so the view only derives from it and reports changes through
 * the actions.
 */
import { X } from "lucide-react";
import { useDeferredValue, useEffect, useMemo } from "react";
import { FilterChip } from "../../../ui/controls/FilterChip";
import { EmptyList } from "../../../ui/EmptyList";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { CardList } from "../../../ui/longList/CardList";
import { useIsRoomyScreen } from "../../../ui/useIsWideScreen";
import { filterVerificationRows } from "../countRows";
import { isSearching } from "../countState";
import { CountCard } from "./CountCard";
import { StatsTiles } from "./CountPieces";
import { CountTable } from "./CountTable";
import type { CountViewProps } from "./countView";

/** Lists everything that can be counted, or the results of a search. */
export function ListView({ rows, summary, ...view }: CountViewProps) {
  const { state, actions, texts } = view;
  const { filters } = state.session;
  const isRoomy = useIsRoomyScreen();
  // Typed letters appear before the list is searched.
  const searchTerm = useDeferredValue(filters.searchTerm);
  const { scannedItemId } = state;
  const found = useMemo(() => {
    // A scanned item wins over the search term and the status filter. If its id matches no row,
    // the filters apply as if nothing had been scanned.
    const scanned = scannedItemId ? rows.filter(({ productId }) => productId === scannedItemId) : [];
    return scanned.length > 0 ? scanned : filterVerificationRows(rows, searchTerm, filters.status);
  }, [rows, scannedItemId, searchTerm, filters.status]);
  // The table has no items to open, so there must be nothing for "back" to close.
  const hasOpenItem = isRoomy && state.openItemId !== "";
  // Covers a screen that becomes roomy while a card is open. Once the open id is "", the condition
  // is false, so the effect doesn't repeat itself.
  useEffect(() => {
    if (hasOpenItem) actions.openItem("");
  }, [hasOpenItem, actions]);
  const head = (
    <>
      {!isSearching(state) && <StatsTiles counts={summary} texts={texts} />}
      {filters.status !== "all" && (
        <div>
          <FilterChip aria-pressed onClick={() => actions.filterByStatus("all")}>
            {texts.statusLabels[filters.status]}
            <X size={16} aria-hidden />
          </FilterChip>
        </div>
      )}
    </>
  );
  // An empty result takes the layout below even on a roomy screen, because only that one has the
  // texts for an empty list.
  if (isRoomy && found.length > 0) {
    return (
      <div className="flex min-h-0 flex-1 flex-col gap-3 p-4">
        {head}
        <CountTable found={found} {...view} />
      </div>
    );
  }
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto overscroll-contain p-3 sm:p-4">
      {head}
      {found.length === 0 && (
        <EmptyList completeness={view.productsOnDevice} loadingText="Cargando inventario...">
          <EmptyPlace text={texts.emptyFilter} />
        </EmptyList>
      )}
      <CardList items={found} readKey={({ productId }) => productId}>
        {(row) => {
          // One id in the state decides which card is open, so opening a card closes the other.
          const isOpen = row.productId === state.openItemId;
          return (
            <CountCard
              {...view}
              row={row}
              isOpen={isOpen}
              onToggle={() => actions.openItem(isOpen ? "" : row.productId)}
            />
          );
        }}
      </CardList>
    </div>
  );
}
