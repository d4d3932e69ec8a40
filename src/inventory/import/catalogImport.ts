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

/** With its pictures by the addresses that stand for them in the fields: as texts, all of them would fill a phone's memory. */
export interface PreparedImportDraft extends CatalogImportProductDraft {
  photoFiles: ReadonlyMap<string, Blob>;
}

interface FoundProductPhotos {
  productId: string;
  productName: string;
  /** As data addresses. */
  images: string[];
}

/** What the page around the import gives it. */
export interface CatalogImportShell extends CallableClientSettings {
  onClose: () => void;
  prepareAuthenticatedSession?: CatalogImportClientSettings["prepareAuthenticatedSession"];
  /** Without it the cloud reads each batch in one call. */
  firestoreDb?: Firestore | null;
  storeId: string;
  ownerUid: string;
  categories?: readonly { id: string; name: string }[];
  /** To find what the store has already. */
  inventory?: readonly InventoryProduct[];
  /** Takes the products over, to be completed and saved. False where they may be lost with the page. */
  onPrepareDrafts?: (drafts: PreparedImportDraft[]) => unknown;
  onMergeProductImages?: (found: FoundProductPhotos) => Promise<{ addedCount: number; skippedCount: number }>;
  showNotification?: (message: string, type: "success" | "error") => void;
  allowPhoto?: boolean;
  title?: string;
  introTitle?: string;
  introDescription?: string;
  /** Where the products are completed. */
  reviewDestination?: string;
  restaurantMode?: boolean;
}

/*
 * idle ── analyse ──▶ analyzing ── products ──▶ review ── continue ──▶ preparing ──▶ closed, its drafts are handed over
 *   ▲                     │                       │
 *   └── error, incompatible: choose again ◀───────┴── another source
 */
type ImportStep = "idle" | "analyzing" | "review" | "preparing" | "error" | "incompatible";

/** What one analysis brought. */
export interface ImportBatch {
  /** Empty when no job of the cloud read it. */
  jobId: string;
  /** Those of earlier batches, too. */
  products: CatalogImportReviewItem[];
  pagination: CatalogImportPagination;
}

export interface CatalogImportState {
  sourceKind: CatalogImportSourceKind;
  address: string;
  pdf: File | null;
  photo: File | null;
  batchSize: ImportBatchSize;
  /** How far the store has come with a page. */
  session: CatalogImportSession | null;
  step: ImportStep;
  progress: CatalogImportProgress;
  message: string;
  items: CatalogImportReviewItem[];
  repeatedImages: RepeatedImage[];
  source: CatalogImportSource | null;
  batch: ImportBatch | null;
  /** The product of which somebody decides whether the store has it already. */
  duplicateId: string;
  /** The one whose photos are on their way to the store's own. */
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

/** One opening of the screen, for one store. Its steps read what is around it when they need it. */
export interface CatalogImport {
  store: StoreApi<CatalogImportState>;
  client: CatalogImportClient;
  resolver: CatalogImportImageResolver;
  getShell: () => CatalogImportShell;
  texts: CatalogImportTexts;
  /** Puts a text that is written in a shop's words into those of the business. */
  adapt: (text?: string) => string;
  /** Ends the wait for the job that was followed so far. The signal ends the next one. */
  follow: () => AbortSignal;
  /** Returns what ends all that still runs. */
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

/** No form opens with it: somebody has to type its price first, or create it by hand. */
export const isIncomplete = (item: CatalogImportReviewItem) => !collapseText(item.name) || isUnpriced(item);

/** The page that shows an item, which its pictures are asked for with. */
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
