import { createStore, type StoreApi } from "zustand/vanilla";
import { onPageHide } from "../../core/runtime/pageHide";
import type { ChosenResolution } from "./closeCount";
import type { InventoryVerificationHistory } from "./countHistory";
import type { CountingProfile, InventoryVerificationSession } from "./countSession";
import { loadVerificationHistories, loadVerificationSession, saveVerificationSession } from "./countStorage";

export type CountView = "list" | "status" | "history" | "random" | "summary";

/** What was typed for an item and isn't saved yet. A missing field wasn't touched since the last save. */
export interface TypedCount {
  physicalStock?: string;
  note?: string;
}

/** The state of the count's screen. Only the session and the closed counts are kept after the visit. */
export interface CountState {
  session: InventoryVerificationSession;
  histories: readonly InventoryVerificationHistory[];
  areHistoriesLoading: boolean;
  view: CountView;
  openItemId: string;
  /** The item that a scanner found. It alone is listed until somebody searches for something else. */
  scannedItemId: string;
  randomItemId: string;
  openHistoryId: string;
  isSearchFocused: boolean;
  isRestartAsked: boolean;
  isClosing: boolean;
  /** The unsaved fields by the ids of their items. */
  typed: ReadonlyMap<string, TypedCount>;
  resolutions: ReadonlyMap<string, ChosenResolution>;
}

export type CountStore = StoreApi<CountState>;

export function createCountStore(storeId: string, profile: CountingProfile | null): CountStore {
  const session = loadVerificationSession(storeId, profile);
  return createStore<CountState>(() => ({
    session,
    histories: loadVerificationHistories(storeId),
    areHistoriesLoading: false,
    view: "list",
    openItemId: session.currentProductId,
    scannedItemId: "",
    randomItemId: "",
    openHistoryId: "",
    isSearchFocused: false,
    isRestartAsked: false,
    isClosing: false,
    typed: new Map(),
    resolutions: new Map(),
  }));
}

export const isSearching = ({ isSearchFocused, session }: CountState) =>
  isSearchFocused || session.filters.searchTerm.trim() !== "";

export const hasInnerStep = (state: CountState) =>
  state.isRestartAsked ||
  state.openHistoryId !== "" ||
  state.view !== "list" ||
  state.openItemId !== "" ||
  isSearching(state);

const SEARCH_PAUSE_MS = 500;

/**
 * Saves the session on the device. A count is saved at once, before the person is told so. A search is saved when the
 * typing pauses, since the whole session can have a million characters. Returns the function that ends this.
 */
export function keepCountSession(store: CountStore, tellIsFull: () => void): () => void {
  let kept = store.getState().session;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const keep = () => {
    clearTimeout(timer);
    const { session } = store.getState();
    if (session === kept) return;
    kept = session;
    if (!saveVerificationSession(session)) tellIsFull();
  };
  const unsubscribe = store.subscribe(({ session }) => {
    if (session === kept) return;
    clearTimeout(timer);
    if (session.items !== kept.items || session.mode !== kept.mode) keep();
    else timer = setTimeout(keep, SEARCH_PAUSE_MS);
  });
  const stopListening = onPageHide(keep);
  return () => {
    keep();
    unsubscribe();
    stopListening();
  };
}
