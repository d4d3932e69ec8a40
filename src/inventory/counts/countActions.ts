import type { DishNotes } from "../../goods/menu/dishRecipe";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { findProductByCode } from "../../goods/stock/findProduct";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import {
  ADJUSTMENT_UNSUPPORTED,
  type ChosenResolution,
  closeVerification,
  MISSING_JUSTIFICATION,
  NO_EDIT_PERMISSION,
  type StockAdjuster,
} from "./closeCount";
import { type InventoryVerificationHistory, KEPT_HISTORIES, mergeVerificationHistories } from "./countHistory";
import type { InventoryVerificationRow } from "./countRows";
import {
  type CountingProfile,
  createVerificationSession,
  type InventoryVerificationSession,
  noteVerificationCount,
  recordVerificationCount,
  type StatusFilter,
  type VerificationResolution,
} from "./countSession";
import type { CountState, CountStore, CountView, TypedCount } from "./countState";
import { loadVerificationHistories, saveVerificationHistories } from "./countStorage";
import { type CountTexts, DEVICE_IS_FULL, describeUnknownCode } from "./countTexts";

/** What the actions read of the application around them. It changes while somebody counts, as sales and edits go on. */
export interface CountShell extends DishNotes {
  storeId: string;
  storeName: string;
  texts: CountTexts;
  products: readonly InventoryProduct[];
  inventoryItems: readonly InventoryProduct[];
  rows: readonly InventoryVerificationRow[];
  selectedProfile: CountingProfile | null;
  canEditInventory: boolean;
  isMatrixAdmin: boolean;
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
  onAdjustStock: StockAdjuster;
  onLoadCloudHistories: () => Promise<InventoryVerificationHistory[]>;
  onSaveCloudHistory: (history: InventoryVerificationHistory) => Promise<InventoryVerificationHistory>;
  onDeleteCloudHistory: (id: string) => Promise<unknown>;
}

export type CountActions = ReturnType<typeof createCountActions>;

/** Creates the actions of a count. Each reads the current state when it is called. */
export function createCountActions(store: CountStore, getShell: () => CountShell) {
  const get = store.getState;
  const set = (change: Partial<CountState>) => store.setState(change);
  const tell = (message: string, type?: "error") => getShell().showNotification(message, type);

  function changeSession(change: Partial<InventoryVerificationSession>): InventoryVerificationSession {
    const session = { ...get().session, ...change, updatedAt: new Date().toISOString() };
    set({ session });
    return session;
  }

  const changeFilters = (filters: Partial<InventoryVerificationSession["filters"]>) =>
    changeSession({ filters: { ...get().session.filters, ...filters } });

  function openItem(openItemId: string): void {
    set({ openItemId });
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
    const { products, rows } = getShell();
    for (const row of rows) leaveCount(row);
    const productId = findProductByCode(products, code)?.id;
    const row = rows.find((each) => each.productId === productId || each.codes.includes(code));
    if (!row) {
      tell(describeUnknownCode(code), "error");
      return;
    }
    changeFilters({ searchTerm: code, status: "all" });
    set({ view: "list", scannedItemId: row.productId });
    openItem(row.productId);
  }

  function type(productId: string, change: TypedCount): void {
    const { typed } = get();
    set({ typed: new Map(typed).set(productId, { ...typed.get(productId), ...change }) });
  }

  function forgetTyped(productId: string): void {
    const typed = new Map(get().typed);
    typed.delete(productId);
    set({ typed });
  }

  /**
   * Saves what was typed for an item. Without a new number only the note changes: the saved number must not be compared
   * with what has been left since.
   */
  function saveCount(row: InventoryVerificationRow): void {
    const { texts, inventoryItems } = getShell();
    const { typed, session: draft } = get();
    const { productId, product } = row;
    const { physicalStock: text = "", note = row.note } = typed.get(productId) ?? {};
    const isTyped = typed.get(productId)?.physicalStock !== undefined;
    const physicalStock = Number(text);
    if (isTyped ? !text.trim() || !(physicalStock >= 0) : row.physicalStock === "") {
      tell(texts.invalidPhysicalCount, "error");
      return;
    }
    const session = isTyped
      ? recordVerificationCount({ draft, product, inventoryItems, physicalStock, note })
      : noteVerificationCount(draft, productId, note);
    forgetTyped(productId);
    set({ session });
    const isCorrect = session.items[productId]?.status === "correct";
    if (isCorrect) dropResolution(productId);
    tell(isCorrect ? texts.correctCountNotice : texts.differenceNotice);
  }

  /** Saves a typed number as soon as somebody moves on to another item. */
  function leaveCount(row: InventoryVerificationRow): void {
    const typed = get().typed.get(row.productId);
    if (typed?.physicalStock === undefined) return;
    if (typed.physicalStock.trim()) saveCount(row);
    else forgetTyped(row.productId);
  }

  function resolve(row: InventoryVerificationRow, change: Partial<ChosenResolution>): void {
    const { resolutions } = get();
    const before = resolutions.get(row.productId) ?? {
      resolution: "pending" as VerificationResolution,
      note: row.note,
    };
    set({ resolutions: new Map(resolutions).set(row.productId, { ...before, ...change }) });
  }

  function dropResolution(productId: string): void {
    const resolutions = new Map(get().resolutions);
    resolutions.delete(productId);
    set({ resolutions });
  }

  function openView(view: CountView): void {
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
    const others = getShell().rows.filter(
      ({ status, productId }) => status === "pending" && productId !== randomItemId,
    );
    if (others.length) set({ randomItemId: pickOne(others) });
    else openView("summary");
  }

  function begin(): void {
    const { storeId, selectedProfile } = getShell();
    set({
      session: createVerificationSession({ storeId, profile: selectedProfile }),
      view: "list",
      openItemId: "",
      scannedItemId: "",
      randomItemId: "",
      openHistoryId: "",
      isSearchFocused: false,
      isRestartAsked: false,
      typed: new Map(),
      resolutions: new Map(),
    });
  }

  function restart(): void {
    begin();
    tell(getShell().texts.processClearedNotice);
  }

  async function close(): Promise<void> {
    if (get().isClosing) return;
    set({ isClosing: true });
    const closed = await correctStock().finally(() => set({ isClosing: false }));
    if (!closed) return;
    // The counted items are cleared first, since the closed count may need the storage that they take.
    begin();
    const isKept = keepHistories(mergeVerificationHistories(get().histories, [closed]));
    const { texts } = getShell();
    const tellIsSaved = () => tell(texts.historySavedNotice(KEPT_HISTORIES));
    if (isKept) tellIsSaved();
    // The next count can begin before the cloud has answered.
    const isShared = await shareHistory(closed);
    if (!isShared) tell(isKept ? texts.syncHistoryError : DEVICE_IS_FULL, "error");
    else if (!isKept) tellIsSaved();
  }

  /** Returns undefined if the count stays open. The person has then been told why. */
  async function correctStock(): Promise<InventoryVerificationHistory | undefined> {
    const { session, resolutions } = get();
    try {
      return await closeVerification({ ...getShell(), session, resolutions, profile: getShell().selectedProfile });
    } catch (error) {
      tell(explainFailure(error, getShell().texts), "error");
    }
  }

  /**
   * Returns false if the count couldn't be sent. It then stays on this device alone until the counts are opened again.
   */
  async function shareHistory(history: InventoryVerificationHistory): Promise<boolean> {
    try {
      const saved = await getShell().onSaveCloudHistory(history);
      const takeOver = (histories: readonly InventoryVerificationHistory[]) =>
        histories.map((each) => (each.id === saved.id ? saved : each));
      set({ histories: takeOver(get().histories) });
      // The person may have left by now, and come back to close another count. So the stored list is read again.
      saveVerificationHistories(history.storeId, takeOver(loadVerificationHistories(history.storeId)));
      return true;
    } catch (error) {
      console.warn("A closed count stays on this device alone:", error);
      return false;
    }
  }

  /** Returns false when the device has no room for them. */
  function keepHistories(histories: readonly InventoryVerificationHistory[]): boolean {
    set({ histories });
    return saveVerificationHistories(getShell().storeId, histories);
  }

  /** Returns a function that drops the answer, for a screen that is closed before it arrives. */
  function loadHistories(): () => void {
    let isWanted = true;
    set({ areHistoriesLoading: true });
    getShell()
      .onLoadCloudHistories()
      .then(
        (fromCloud) => {
          if (!isWanted) return;
          keepHistories(mergeVerificationHistories(get().histories, fromCloud));
          void shareWaitingHistories();
        },
        () => isWanted && tell(getShell().texts.loadHistoryError, "error"),
      )
      .finally(() => isWanted && set({ areHistoriesLoading: false }));
    return () => {
      isWanted = false;
    };
  }

  async function shareWaitingHistories(): Promise<void> {
    for (const history of get().histories) if (!history.cloudSavedAt && !(await shareHistory(history))) return;
  }

  function askToDeleteHistory(id: string): void {
    const { texts, isMatrixAdmin, setConfirmDialog } = getShell();
    if (!isMatrixAdmin) {
      tell(texts.matrixDeleteError, "error");
      return;
    }
    setConfirmDialog({
      title: texts.deleteHistoryTitle,
      msg: texts.deleteHistoryMessage,
      confirmText: "Borrar",
      cancelText: "Cancelar",
      action: () => deleteHistory(id),
    });
  }

  async function deleteHistory(id: string): Promise<void> {
    try {
      await getShell().onDeleteCloudHistory(id);
    } catch (error) {
      console.warn("A closed count couldn't be deleted:", error);
      return tell(getShell().texts.historyDeleteError, "error");
    }
    set({ openHistoryId: "" });
    keepHistories(get().histories.filter((history) => history.id !== id));
    tell(getShell().texts.historyDeletedNotice);
  }

  /** Closes the innermost view that is open. Returns false when only the screen itself is left. */
  function stepBack(): boolean {
    const state = get();
    if (!hasInnerStep(state)) return false;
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
    type,
    saveCount,
    leaveCount,
    resolve,
    openView,
    pickNextRandom,
    restart,
    close,
    loadHistories,
    askToDeleteHistory,
    stepBack,
    focusSearch: (isSearchFocused: boolean) => set({ isSearchFocused }),
    askToRestart: (isRestartAsked: boolean) => set({ isRestartAsked }),
    openHistory: (openHistoryId: string) => set({ openHistoryId }),
  };
}

export const isSearching = ({ isSearchFocused, session }: CountState) =>
  isSearchFocused || session.filters.searchTerm.trim() !== "";

export const hasInnerStep = (state: CountState) =>
  state.isRestartAsked ||
  state.openHistoryId !== "" ||
  state.view !== "list" ||
  state.openItemId !== "" ||
  isSearching(state);

const pickOne = (rows: readonly InventoryVerificationRow[]) =>
  rows[Math.floor(Math.random() * rows.length)]?.productId ?? "";

function explainFailure(error: unknown, texts: CountTexts): string {
  const reasons: Record<string, string> = {
    [MISSING_JUSTIFICATION]: texts.missingResolutionNote,
    [NO_EDIT_PERMISSION]: texts.editPermissionError,
    [ADJUSTMENT_UNSUPPORTED]: texts.unsupportedAdjustmentError,
  };
  const known = error instanceof Error ? reasons[error.message] : undefined;
  if (!known) console.error("The count couldn't be closed:", error);
  return known ?? texts.finishError;
}
