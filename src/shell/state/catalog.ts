import { create } from "zustand";
import type { PublishProgressEvent } from "../../catalog/publish/publication";

/** What the shell knows of the open store's public catalog, besides the store's record. */
interface CatalogState {
  /** True while a catalog is published, by hand or automatically. Meanwhile no second publication is offered. */
  isPublishing: boolean;
  progress: PublishProgressEvent | null;
  /** Buyers see the store as it was before its last changes. Undefined until that was looked at. */
  isOutdated: boolean | undefined;
  /** How often this device has reported a change of an inventory, and for which store the last time. */
  inventoryChanges: { storeId: string; count: number };
}

export const nothingPublished: CatalogState = {
  isPublishing: false,
  progress: null,
  isOutdated: undefined,
  inventoryChanges: { storeId: "", count: 0 },
};

export const useCatalogState = create<CatalogState>(() => nothingPublished);

export function countInventoryChange(storeId: string): void {
  useCatalogState.setState(({ inventoryChanges: { count } }) => ({ inventoryChanges: { storeId, count: count + 1 } }));
}
