export type ReadingConfidence = "high" | "medium" | "low";

/** Where a value was found. */
interface CatalogImportEvidence {
  source: string;
  detail: string;
  confidence: ReadingConfidence;
}

export interface CatalogImportVariant {
  id?: string;
  type?: string;
  name: string;
  price?: number;
  /** "adjustment" means that the price is added to the product's. */
  priceMode?: string;
  stock?: number;
  barcode?: string;
  sku?: string;
  barcodes?: ImportedCode[];
  skus?: ImportedCode[];
  image?: string;
  images?: string[];
  confidence?: ReadingConfidence;
  evidence?: CatalogImportEvidence;
  shippingPackageEnabled?: boolean;
  shippingWeightKg?: number;
  shippingLengthCm?: number;
  shippingWidthCm?: number;
  shippingHeightCm?: number;
}

export type ImportedCode = string | { code?: string };

export interface CatalogImportAddon {
  id?: string;
  name: string;
  price?: number;
  cost?: number;
  profit?: number;
  type?: "fixed";
  /** True if the source shows a price. */
  priceConfirmed?: boolean;
  image?: string;
  images?: string[];
  confidence?: ReadingConfidence;
  evidence?: CatalogImportEvidence;
}

/** A product that was found in a page, a PDF or a photo, before anybody has looked at it. */
export interface CatalogImportReviewItem {
  importId: string;
  sourceKey: string;
  sourceUrl: string;
  url?: string;
  sourcePage?: number;
  name: string;
  description: string;
  price: number;
  /** The price that somebody typed because the source shows none. Empty until then. */
  typedPrice?: string;
  currency: "COP" | "USD" | "EUR";
  sku: string;
  reference?: string;
  barcode: string;
  barcodes?: ImportedCode[];
  skus?: ImportedCode[];
  category: string;
  image?: string;
  images: string[];
  variants: CatalogImportVariant[];
  addons: CatalogImportAddon[];
  confidence: ReadingConfidence;
  /** Whether the item is selected. If missing, it is. */
  selected?: boolean;
  requiresReview: boolean;
  evidence: CatalogImportEvidence[];
  priceConflicts?: number[];
  categoryConflicts?: string[];
  variantConflicts?: string[];
  stock?: number;
  shippingPackageEnabled?: boolean;
  shippingWeightKg?: number;
  shippingLengthCm?: number;
  shippingWidthCm?: number;
  shippingHeightCm?: number;
  /** The product that the store seems to have already. */
  duplicateProductId?: string;
  duplicateProductName?: string;
  duplicateMatchReason?: string;
  mergedIntoInventory?: boolean;
}

export interface CatalogImportSource {
  type: string;
  title: string;
  url?: string;
  platformLabel?: string;
  readability?: ReadingConfidence;
  enhanced?: boolean;
}

/** How much of the source was read. Large shops are read in batches. */
export interface CatalogImportPagination {
  batchSize?: number;
  cursorOffset?: number;
  nextOffset?: number;
  foundCount?: number;
  totalFound?: number;
  processed?: number;
  remaining?: number;
  hasMore?: boolean;
  totalExact?: boolean;
  foundCountExact?: boolean;
}

export interface CatalogImportResult {
  source: CatalogImportSource | null;
  products: CatalogImportReviewItem[];
  pagination?: CatalogImportPagination;
  /** The reason why nothing was found. */
  message: string;
  compatible: boolean;
  summary: { detected: number; ready: number; review: number };
}

export interface CatalogImportProgress {
  current: number;
  total: number;
  label: string;
}
