import { createStore, type StoreApi } from "zustand/vanilla";
import { onPageHide } from "../../core/runtime/pageHide";
import type { ChosenResolution } from "./closeCount";
import type { InventoryVerificationHistory } from "./countHistory";
import type { CountingProfile, InventoryVerificationSession } from "./countSession";
import { loadVerificationHistories, loadVerificationSession, saveVerificationSession } from "./countStorage";

export type CountView = "list" | "status" | "history" | "random" | "summary";

/** Not saved yet. What isn't there wasn't touched since the last save. */
export interface TypedCount {
  physicalStock?: string;
  note?: string;
}

/** All but the session and the closed counts ends with the visit. */
export interface CountState {
  session: InventoryVerificationSession;
  histories: readonly InventoryVerificationHistory[];
  areHistoriesLoading: boolean;
  view: CountView;
  openItemId: string;
  /** A reader has found it: until somebody searches for something else, it alone is listed. */
  scannedItemId: string;
  randomItemId: string;
  openHistoryId: string;
  isSearchFocused: boolean;
  isRestartAsked: boolean;
  isClosing: boolean;
  /** By the items' ids. */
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

const SEARCH_PAUSE_MS = 500;

/**
 * Each count is on the device before anybody reads that it was saved. What is searched for is written down in the pauses:
 * the whole count is a million letters long. Gives the function that ends it.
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
