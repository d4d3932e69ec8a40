import type { Firestore } from "firebase/firestore";
import { createStore, type StoreApi } from "zustand/vanilla";
import type { CallableClientSettings } from "../../core/backend/callableClient";
import { toAmount } from "../../core/rules/recordAmounts";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { type CatalogImportImageResolver, createCatalogImportImageResolver } from "./imageResolver";
import { normalizeImportUrl } from "./importAddress";
import { type CatalogImportClient, type CatalogImportClientSettings, createCatalogImportClient } from "./importClient";
import { findRepeatedImages, type RepeatedImage } from "./importImages";
import type {
  CatalogImportPagination,
  CatalogImportProgress,
  CatalogImportReviewItem,
  CatalogImportSource,
} from "./importResult";
import { type CatalogImportSession, type ImportBatchSize, loadCatalogImportSession } from "./importSession";
import { collapseText } from "./importText";
import {
  type CatalogImportSourceKind,
  type CatalogImportTexts,
  catalogImportRestaurantCopy,
  catalogImportStoreCopy,
} from "./importTexts";
import type { CatalogImportProductDraft } from "./productDraft";
import { toRestaurantWording } from "./restaurantWording";

/**
 * A product with its pictures as files, by the addresses that stand for them in the fields. As texts, all the pictures
 * would fill a phone's memory.
 */
export interface PreparedImportDraft extends CatalogImportProductDraft {
  photoFiles: ReadonlyMap<string, Blob>;
}

interface FoundProductPhotos {
  productId: string;
  productName: string;
  /** The pictures as data URLs. */
  images: string[];
}

/** What the import needs of the page around it. */
export interface CatalogImportShell extends CallableClientSettings {
  onClose: () => void;
  prepareAuthenticatedSession?: CatalogImportClientSettings["prepareAuthenticatedSession"];
  /** Without it, the cloud reads each batch in a single call. */
  firestoreDb?: Firestore | null;
  storeId: string;
  ownerUid: string;
  categories?: readonly { id: string; name: string }[];
  /** The store's products, to find those that it already has. */
  inventory?: readonly InventoryProduct[];
  /** Takes the products over, to be completed and saved. Returns false if they may be lost with the page. */
  onPrepareDrafts?: (drafts: PreparedImportDraft[]) => unknown;
  onMergeProductImages?: (found: FoundProductPhotos) => Promise<{ addedCount: number; skippedCount: number }>;
  showNotification?: (message: string, type: "success" | "error") => void;
  allowPhoto?: boolean;
  title?: string;
  introTitle?: string;
  introDescription?: string;
  /** The name of the place where the products are completed. */
  reviewDestination?: string;
  restaurantMode?: boolean;
}

/*
 * idle ── analyse ──▶ analyzing ── products ──▶ review ── continue ──▶ preparing ──▶ closed, its drafts are handed over
 *   ▲                     │                       │
 *   └── error, incompatible: choose again ◀───────┴── another source
 */
type ImportStep = "idle" | "analyzing" | "review" | "preparing" | "error" | "incompatible";

/** The result of one analysis. */
export interface ImportBatch {
  /** The id of the cloud's job that read it. Empty if there was none. */
  jobId: string;
  /** All products that were found, including those of earlier batches. */
  products: CatalogImportReviewItem[];
  pagination: CatalogImportPagination;
}

export interface CatalogImportState {
  sourceKind: CatalogImportSourceKind;
  address: string;
  pdf: File | null;
  photo: File | null;
  batchSize: ImportBatchSize;
  /** How much of a page the store has already imported. */
  session: CatalogImportSession | null;
  step: ImportStep;
  progress: CatalogImportProgress;
  message: string;
  items: CatalogImportReviewItem[];
  repeatedImages: RepeatedImage[];
  source: CatalogImportSource | null;
  batch: ImportBatch | null;
  /** The id of the product about which somebody decides whether the store already has it. */
  duplicateId: string;
  /** The id of the product whose photos are being added to the store's own product. */
  mergingId: string;
  preview: { image: string; sourcePageUrl: string } | null;
}

export const NO_RESULT = {
  items: [],
  repeatedImages: [],
  source: null,
  batch: null,
  message: "",
} satisfies Partial<CatalogImportState>;

/** An import for one store, for as long as its screen is open. Its steps read the surroundings when they need them. */
export interface CatalogImport {
  store: StoreApi<CatalogImportState>;
  client: CatalogImportClient;
  resolver: CatalogImportImageResolver;
  getShell: () => CatalogImportShell;
  texts: CatalogImportTexts;
  /** Replaces a shop's words in a text by those of the business. */
  adapt: (text?: string) => string;
  /** Stops waiting for the previous job. The returned signal ends the wait for the next one. */
  follow: () => AbortSignal;
  /** Returns a function that ends everything that is still running. */
  open: () => () => void;
  isOpen: () => boolean;
}

export function createCatalogImport(getShell: () => CatalogImportShell): CatalogImport {
  const shell = getShell();
  const { storeId, ownerUid, restaurantMode } = shell;
  const session = storeId ? loadCatalogImportSession(storeId, ownerUid) : null;
  const client = createCatalogImportClient(shell);
  const resolver = createCatalogImportImageResolver(client, storeId, ownerUid);
  let following = new AbortController();
  let isOpen = false;
  return {
    client,
    resolver,
    getShell,
    store: createStore<CatalogImportState>(() => ({
      sourceKind: "web",
      address: session?.url ?? "",
      pdf: null,
      photo: null,
      batchSize: session?.batchSize ?? 200,
      session,
      step: "idle",
      progress: { current: 0, total: 0, label: "" },
      ...NO_RESULT,
      duplicateId: "",
      mergingId: "",
      preview: null,
    })),
    texts: restaurantMode ? catalogImportRestaurantCopy : catalogImportStoreCopy,
    adapt: (text = "") => (restaurantMode ? toRestaurantWording(text) : text),
    follow() {
      following.abort();
      following = new AbortController();
      return following.signal;
    },
    open() {
      isOpen = true;
      return () => {
        isOpen = false;
        following.abort();
        resolver.clear();
      };
    },
    isOpen: () => isOpen,
  };
}

export const isImportBusy = ({ step }: CatalogImportState) => step === "analyzing" || step === "preparing";

export const isItemSelected = ({ selected }: CatalogImportReviewItem) => selected !== false;

export const isUnpriced = ({ price }: CatalogImportReviewItem) => toAmount(price) === 0;

/**
 * Returns whether the name or the price is missing. Such a product opens no form: somebody has to type its price first,
 * or create it by hand.
 */
export const isIncomplete = (item: CatalogImportReviewItem) => !collapseText(item.name) || isUnpriced(item);

/** Returns the address of the page that shows an item. It is needed to request the item's pictures. */
export const findItemPage = (
  { sourceUrl }: Partial<CatalogImportReviewItem>,
  { source, address }: Pick<CatalogImportState, "source" | "address">,
): string => sourceUrl || source?.url || normalizeImportUrl(address);

export function showItems(items: CatalogImportReviewItem[]) {
  return { items, repeatedImages: findRepeatedImages(items) };
}

export function patchReviewItem(
  items: CatalogImportReviewItem[],
  importId: string,
  fields: Partial<CatalogImportReviewItem>,
): CatalogImportReviewItem[] {
  return items.map((item) => (item.importId === importId ? { ...item, ...fields } : item));
}
