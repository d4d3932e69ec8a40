import { toLowerText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";

/**
 * A record whose fields may be missing or of any type, because they are being typed or an older version stored them.
 */
export type Typed<Shape> = { [Field in keyof Shape]?: unknown };

/** Merchandise that the store buys abroad, in dollars. Amounts that end in `Cop` are whole pesos. */
export interface ImportRecord {
  id: string;
  storeId: string;
  name: string;
  code: string;
  status: ImportStatus;
  createdAt: string;
  updatedAt: string;
  currency: "USD";
  exchangeRate: ImportExchangeRate;
  costs: ImportCosts;
  items: CalculatedImportItem[];
  totals: ImportTotals;
  notes: string;
  syncMode: "local" | "cloud" | "minimal_backup";
  inventoryTransfer: ImportInventoryTransfer | null;
  activityLogIds: string[];
}

/** The states in the order in which an import usually goes through them. Nothing enforces that order. */
export const IMPORT_STATUS = Object.freeze({
  DRAFT: "draft",
  QUOTING: "quoting",
  QUOTE_SENT: "quote_sent",
  QUOTE_RECEIVED: "quote_received",
  APPROVED: "approved",
  PARTIALLY_PAID: "partially_paid",
  IN_PRODUCTION: "in_production",
  CHINA_WAREHOUSE: "china_warehouse",
  IN_TRANSIT: "in_transit",
  CUSTOMS: "customs",
  PARTIALLY_RECEIVED: "partially_received",
  RECEIVED: "received",
  LIQUIDATED: "liquidated",
  CLOSED: "closed",
  CANCELLED: "cancelled",
} as const);

export type ImportStatus = (typeof IMPORT_STATUS)[keyof typeof IMPORT_STATUS];

export const importStatusLabels: Readonly<Record<ImportStatus, string>> = {
  draft: "Borrador",
  quoting: "Cotizando",
  quote_sent: "Cotización enviada a agente",
  quote_received: "Cotización recibida",
  approved: "Aprobada",
  partially_paid: "Pagada parcial",
  in_production: "En producción",
  china_warehouse: "En bodega China",
  in_transit: "En tránsito",
  customs: "En aduana",
  partially_received: "Recibida parcial",
  received: "Recibida completa",
  liquidated: "Liquidada",
  closed: "Cerrada",
  cancelled: "Cancelada",
};

/** The states as the options of a select field. */
export const importStatusOptions = Object.values(IMPORT_STATUS).map((value) => ({
  value,
  label: importStatusLabels[value],
}));

const FINISHED: readonly string[] = ["received", "liquidated", "closed", "cancelled"] satisfies ImportStatus[];

/** Returns true for an import that is still on its way or not even bought. */
export function isImportOpen({ status }: { status?: unknown }): boolean {
  return !FINISHED.includes(toLowerText(status).trim());
}

export interface ImportExchangeRate {
  source: string;
  officialTrm: number;
  bankSpreadType: "percentage" | "fixed_cop";
  bankSpreadValue: number;
  effectiveRate: number;
  fetchedAt: string;
  /** True when somebody typed the rate that the bank really charged. */
  manualOverride: boolean;
}

/** The ways to spread the shared costs of an import over its items. */
export const IMPORT_ALLOCATION_METHOD = Object.freeze({
  FOB_VALUE: "fob_value",
  WEIGHT: "weight",
  VOLUME: "volume_cbm",
  BOXES: "boxes",
  UNITS: "units",
  MANUAL: "manual",
} as const);

export type ImportAllocationMethod = (typeof IMPORT_ALLOCATION_METHOD)[keyof typeof IMPORT_ALLOCATION_METHOD];

export const importAllocationMethodLabels: Readonly<Record<ImportAllocationMethod, string>> = {
  fob_value: "Valor FOB (recomendado)",
  weight: "Peso real",
  volume_cbm: "Volumen CBM",
  boxes: "Cajas",
  units: "Unidades",
  manual: "Manual",
};

export interface ImportCosts {
  /** "simple" is one total from the agency, "detailed" is each cost by itself. */
  costInputMode: "simple" | "detailed";
  agencyTotalCostCop: number;
  serviceCostCop: number;
  internationalFreightCop: number;
  importTaxesCop: number;
  customsCop: number;
  warehouseCop: number;
  insuranceCop: number;
  nationalTransportCop: number;
  hiddenReserveCop: number;
  internalChinaFreightCop: number;
  otherCostsCop: number;
  discountsCop: number;
  advancesCop: number;
  allocationMethod: ImportAllocationMethod;
}

export interface BoxSize {
  length: number;
  width: number;
  height: number;
}

export interface ImportPackingPlan {
  active: boolean;
  valid: boolean;
  suggestedUnitsPerBox: number;
  unitsPerBox: number;
  fullBoxes: number;
  partialBoxCount: number;
  partialBoxUnits: number;
  hasPartialBox: boolean;
  error: string;
}

export interface ImportItem {
  id: string;
  importId: string;
  /** The address of the photo, or the photo itself as a data URL. */
  imageAsset: string;
  name: string;
  description: string;
  technicalSpecs: string;
  supplierName: string;
  factoryAddress: string;
  factoryContact: string;
  supplierLink: string;
  supplierSku: string;
  quantity: number;
  unitPriceUsd: number;
  totalPriceUsd: number;
  boxes: number;
  unitsPerBox: number;
  boxWeightKg: number;
  totalWeightKg: number;
  boxDimensionsCm: BoxSize;
  /** The last box, when it isn't full. */
  partialBox: { units: number; weightKg: number; dimensionsCm: BoxSize; cbm: number };
  packingPlan: ImportPackingPlan;
  cbmPerBox: number;
  totalCbm: number;
  internalChinaFreightUsd: number;
  internalChinaFreightCop: number;
  colombiaFreightUsd: number;
  productSpecificCostsCop: number;
  manualAllocationPercent: number;
  notes: string;
  linkedInventoryProductId: string;
  salePriceCop: number;
  receivedQuantity: number;
  damagedQuantity: number;
  /** What the item costs once it has arrived. Every item of a normalised import has it. */
  calculated?: ImportItemCalculation;
}

export type CalculatedImportItem = ImportItem & { calculated: ImportItemCalculation };

export interface ImportItemCalculation {
  effectiveRate: number;
  baseCostCop: number;
  ownCostsCop: number;
  allocationMethod: ImportAllocationMethod;
  allocationShare: number;
  allocatedGlobalCostsCop: number;
  landedTotalCostCop: number;
  landedUnitCostCop: number;
  expectedSalesCop: number;
  profitUnitCop: number;
  expectedProfitCop: number;
  marginOnSale: number;
  markupOnCost: number;
  breakEvenPriceCop: number;
  priceSuggestedCop: number;
  marginRisk: boolean;
}

export interface ImportTotals {
  totalUsd: number;
  totalBaseCop: number;
  totalOwnCostsCop: number;
  totalGlobalCostsCop: number;
  totalAllocatedCostsCop: number;
  totalInvestmentCop: number;
  totalExpectedSalesCop: number;
  totalExpectedProfitCop: number;
  totalQuantity: number;
  totalWeightKg: number;
  totalCbm: number;
  totalBoxes: number;
  marginGlobal: number;
  productsCount: number;
  lowMarginCount: number;
  mostProfitableItemId: string;
  leastProfitableItemId: string;
  biggestInvestmentItemId: string;
}

/** What part of an import has entered the inventory. */
export interface ImportInventoryTransfer {
  status: string;
  mode: string;
  receiptId: string;
  importedItemIds: string[];
  pendingItemIds: string[];
  skippedItemIds: string[];
  inventoryProductIds: string[];
  damagedUnits: DamagedUnits[];
  updatedAt: string;
}

/** Units of an item that came broken with a receipt. They never enter the inventory, and nobody expects them again. */
export interface DamagedUnits {
  receiptId: string;
  itemId: string;
  quantity: number;
}

export type ImportInventoryAction = "receive_later" | "link_existing" | "create_product" | "ignore_now";

export interface ImportReceiptLine {
  itemId: string;
  name: string;
  expectedQuantity: number;
  receivedQuantity: number;
  damagedQuantity: number;
  missingQuantity: number;
  action: ImportInventoryAction;
  linkedInventoryProductId: string;
  /**
   * The variant that receives the units, for products whose stock is counted by variant. `linkedComponentId` does the
   * same for components.
   */
  linkedVariantId?: string;
  linkedComponentId?: string;
  notes: string;
}

/** Goods of an import that arrived together. */
export interface ImportReceipt {
  id: string;
  key: string;
  storeId: string;
  importId: string;
  createdAt: string;
  updatedAt: string;
  status: string;
  items: ImportReceiptLine[];
  notes: string;
  inventoryApplication: ImportInventoryApplication | null;
  inventoryConfiguration: ImportInventoryConfiguration | null;
}

/** What a receipt did to the inventory. It is kept so that it happens only once and can be undone. */
export interface ImportInventoryApplication {
  status: "applied" | "partially_applied" | "reversed";
  idempotencyKey: string;
  appliedAt: string;
  totals: { stockToEnter?: number };
  entries: AppliedImportEntry[];
  reversedAt?: string;
  reversal?: { entries: AppliedImportEntry[]; productsCount: number };
}

export interface AppliedImportEntry extends Partial<Omit<ImportReceiptLine, "itemId">> {
  itemId: string;
  inventoryProductId: string;
  stockToEnter?: number;
  finalUnitCostCop?: number;
  before?: InventoryProduct | null;
  after?: InventoryProduct | null;
}

/** The state of products that are being completed one by one in the inventory's own form. */
export interface ImportInventoryConfiguration {
  status: "queued" | "partially_applied" | "applied" | "pending";
  pendingItemIds: string[];
  /** The products that were saved there, with their units when those are known. */
  savedItems: { itemId: string; inventoryProductId: string; savedAt: string; stockToEnter?: number }[];
  skippedItemIds: string[];
  updatedAt: string;
}

export interface ImportActivityLog {
  id: string;
  key: string;
  storeId: string;
  importId: string;
  type: string;
  label: string;
  metadata: Record<string, unknown>;
  createdAt: string;
}
