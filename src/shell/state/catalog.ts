import { create } from "zustand";
import type { PublishProgressEvent } from "../../catalog/publish/publication";

/** What the shell knows of the open store's public catalog, besides the store's record. */
export interface CatalogState {
  /** By hand or by itself. Publications follow one another, and no second one is offered meanwhile. */
  isPublishing: boolean;
  progress: PublishProgressEvent | null;
  /** Of what buyers see, as far as this device knows. */
  published: { storeId: string; signature: string };
}

const nothingKnown: CatalogState = {
  isPublishing: false,
  progress: null,
  published: { storeId: "", signature: "" },
};

export const useCatalogState = create<CatalogState>(() => nothingKnown);
