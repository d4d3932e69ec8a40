/*
 * Supplies tests with found products and with a shell whose cloud functions are answered locally.
 * `foundProduct` builds an item, and `createImportShell` returns such items for any analysed page.
 * Calls go through `callableFactory`, which looks up the answer by the name of the function.
 */
import { vi } from "vitest";
import type { CatalogImportShell } from "../catalogImport";
import { catalogImportCallableNames } from "../importClient";
import type { CatalogImportResult, CatalogImportReviewItem } from "../importResult";

/** The only picture that the other shop lets anybody load. */
export const PHOTO = "https://otra.co/te.png";
export const PHOTO_CONTENT = "data:image/png;base64,dMOp";

/**
 * The name also serves as `importId` and `sourceKey`, so products in one test need different names
 * unless `fields` overrides these.
 */
export const foundProduct = (name: string, fields: Partial<CatalogImportReviewItem> = {}): CatalogImportReviewItem => ({
  importId: name,
  sourceKey: name,
  sourceUrl: "",
  name,
  description: "",
  price: 5_000,
  currency: "COP",
  sku: "",
  barcode: "",
  category: "",
  images: [],
  variants: [],
  addons: [],
  evidence: [],
  confidence: "high",
  requiresReview: false,
  ...fields,
});

/** Creates the surroundings of the import, with a cloud that finds these products on any page. */
export function createImportShell(found: CatalogImportReviewItem[]) {
  // The total is fixed at 10, so two found products leave eight, and `hasMore` stays true for any
  // list.
  const batch: Partial<CatalogImportResult> = {
    products: found,
    pagination: { nextOffset: found.length, foundCount: 10, hasMore: true, totalExact: true },
  };
  // `never` as the payload type lets answers with different parameters share one record.
  const answers: Record<string, (payload: never) => unknown> = {
    [catalogImportCallableNames.analyzeWeb]: () => batch,
    [catalogImportCallableNames.startWeb]: () => ({}),
    [catalogImportCallableNames.fetchImage]: ({ images }: { images: { url: string }[] }) => ({
      results: images.map(({ url }) => (url === PHOTO ? { dataUrl: PHOTO_CONTENT } : { errorCode: "not-found" })),
    }),
  };
  return {
    storeId: "s1",
    ownerUid: "ana",
    functionsInstance: {} as CatalogImportShell["functionsInstance"],
    // A name without an answer resolves to undefined instead of failing.
    callableFactory: (_: unknown, name: string) => async (payload: object) => answers[name]?.(payload as never),
    onClose: vi.fn(),
    showNotification: vi.fn(),
    onPrepareDrafts: vi.fn(),
    onMergeProductImages: vi.fn(),
  } satisfies CatalogImportShell;
}
