/*
 * Decides which view, item and filters the count shows. Passing details, such as the open item,
 * are set directly in the store, while the search, the status filter and the current product
 * belong to the session and go through `changeSession`, which also renews `updatedAt`. The shell
 * is asked for at each call, so the actions work with the latest rows.
 */
import { findProductByCode } from "../../goods/stock/findProduct";
import type { InventoryVerificationRow } from "./countRows";
import type { InventoryVerificationSession, StatusFilter } from "./countSession";
import type { CountShell } from "./countShell";
import { type CountStore, type CountView, hasInnerStep } from "./countState";
import { describeUnknownCode } from "./countTexts";

/** What is looked at: a view, and the items in it. `leaveCount` saves what was typed for an item that somebody leaves. */
export function createChoosingActions(
  store: CountStore,
  getShell: () => CountShell,
  leaveCount: (row: InventoryVerificationRow) => void,
) {
  const { getState: get, setState: set } = store;

  const changeSession = (change: Partial<InventoryVerificationSession>) =>
    set({ session: { ...get().session, ...change, updatedAt: new Date().toISOString() } });

  // Filters are merged one level deeper, or a new search term would drop the chosen status.
  const changeFilters = (filters: Partial<InventoryVerificationSession["filters"]>) =>
    changeSession({ filters: { ...get().session.filters, ...filters } });

  function openItem(openItemId: string): void {
    set({ openItemId });
    // Closing an item with an empty id leaves `currentProductId` on the last one opened.
    if (openItemId) changeSession({ currentProductId: openItemId });
  }

  function search(searchTerm: string): void {
    set({ view: "list", scannedItemId: "" });
    changeFilters({ searchTerm });
  }

  function clearSearch(): void {
    search("");
    set({ isSearchFocused: false });
  }

  function filterByStatus(status: StatusFilter): void {
    changeFilters({ status });
    set({ view: "list" });
  }

  /**
   * Opens the item with the scanned code, ready to be counted. A number that was typed for an earlier item is saved
   * first.
   */
  function findCode(code: string): void {
    const { products, rows, showNotification } = getShell();
    // This comes before the lookup, so typed numbers are saved even if the code is unknown.
    for (const row of rows) leaveCount(row);
    const productId = findProductByCode(products, code)?.id;
    const row = rows.find((each) => each.productId === productId || each.codes.includes(code));
    if (!row) {
      showNotification(describeUnknownCode(code), "error");
      return;
    }
    // A status filter could hide the scanned item, so it is reset.
    changeFilters({ searchTerm: code, status: "all" });
    set({ view: "list", scannedItemId: row.productId });
    openItem(row.productId);
  }

  function openView(view: CountView): void {
    // The reset must precede `startRandom`, or it would erase the item just picked.
    set({ view, randomItemId: "", openHistoryId: "" });
    if (view === "random") startRandom();
  }

  function startRandom(): void {
    const { rows } = getShell();
    const pending = rows.filter(({ status }) => status === "pending");
    set({ randomItemId: pickOne(pending.length ? pending : rows) });
    changeSession({ mode: "random" });
  }

  function pickNextRandom(): void {
    const { randomItemId } = get();
    // The current item is excluded even if still pending. If it is the only pending one, the
    // summary opens.
    const others = getShell().rows.filter(
      ({ status, productId }) => status === "pending" && productId !== randomItemId,
    );
    if (others.length) set({ randomItemId: pickOne(others) });
    else openView("summary");
  }

  /** Closes the innermost view that is open. Returns false when only the screen itself is left. */
  function stepBack(): boolean {
    const state = get();
    if (!hasInnerStep(state)) return false;
    // With an item open during a search, the first step closes the item and the next clears the
    // search.
    if (state.isRestartAsked) set({ isRestartAsked: false });
    else if (state.openHistoryId) set({ openHistoryId: "" });
    else if (state.view !== "list") set({ view: "list", randomItemId: "" });
    else if (state.openItemId) set({ openItemId: "" });
    else clearSearch();
    return true;
  }

  return {
    search,
    clearSearch,
    filterByStatus,
    findCode,
    openItem,
    openView,
    pickNextRandom,
    stepBack,
    focusSearch: (isSearchFocused: boolean) => set({ isSearchFocused }),
    askToRestart: (isRestartAsked: boolean) => set({ isRestartAsked }),
    openHistory: (openHistoryId: string) => set({ openHistoryId }),
  };
}

/**
 * `Math.random()` stays below 1, so the index fits. Without rows, the result is an empty id.
 */
const pickOne = (rows: readonly InventoryVerificationRow[]) =>
  rows[Math.floor(Math.random() * rows.length)]?.productId ?? "";
