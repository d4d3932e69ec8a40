import { createStore, type StoreApi } from "zustand/vanilla";
import { generateShortId } from "../../core/rules/codes";

/** What somebody has typed for a new store. */
export interface NewStoreDraft {
  /** Stays until the store is made: whoever tries again after a lost answer gets the same store, and no second one. */
  id: string;
  name: string;
  address: string;
  countryCode: string;
}

interface StoresDraft {
  isFormOpen: boolean;
  newStore: NewStoreDraft;
  /** Names that were typed and not saved, by store. */
  pendingNames: Readonly<Record<string, string>>;
  /** The new store that can take over products and customers of another one. */
  importTargetId: string;
}

export const createNewStoreDraft = (): NewStoreDraft => ({
  id: generateShortId(),
  name: "",
  address: "",
  countryCode: "CO",
});

const draftsByAccount = new Map<string, StoreApi<StoresDraft>>();

/** Lives as long as the page: whoever leaves the list finds there what they had typed. */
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
