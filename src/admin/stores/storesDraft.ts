import { createStore, type StoreApi } from "zustand/vanilla";
import { generateShortId } from "../../core/rules/codes";

/** The fields of a new store, as somebody types them. */
export interface NewStoreDraft {
  /**
   * The id stays the same until the store is created. So a second attempt after a lost answer doesn't create another
   * store.
   */
  id: string;
  name: string;
  address: string;
  countryCode: string;
}

interface StoresDraft {
  isFormOpen: boolean;
  newStore: NewStoreDraft;
  /** The names that were typed and not saved, by the store's id. */
  pendingNames: Readonly<Record<string, string>>;
  /** The id of the new store that can copy products and customers from another one. */
  importTargetId: string;
}

export const createNewStoreDraft = (): NewStoreDraft => ({
  id: generateShortId(),
  name: "",
  address: "",
  countryCode: "CO",
});

const draftsByAccount = new Map<string, StoreApi<StoresDraft>>();

/**
 * Returns the state of the list of stores. It lasts as long as the page, so people who return to the list find what
 * they typed.
 */
export function getStoresDraft(accountUid: string): StoreApi<StoresDraft> {
  const draft =
    draftsByAccount.get(accountUid) ??
    createStore<StoresDraft>(() => ({
      isFormOpen: false,
      newStore: createNewStoreDraft(),
      pendingNames: {},
      importTargetId: "",
    }));
  draftsByAccount.set(accountUid, draft);
  return draft;
}
