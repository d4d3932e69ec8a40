/*
 * Turns an import into the reduced quote that its shipping agent gets, and stores what was given.
 * The import is normalized first, then each item is cut down to a fixed list of fields, and the
 * totals are summed from those reduced products. `buildImportAgentQuote` has no side effects of
 * its own, while `saveImportAgentQuote` wraps its result in a record and writes that together with
 * an entry in the activity log.
 */
import { roundTo } from "../../core/rules/rounding";
import { firstText } from "../../core/rules/text";
import { writeLocalDb } from "../../local-first/localTransaction";
import type { ImportItem } from "./importRecord";
import { buildImportRowKey, createImportId, logImportActivity } from "./importStore";
import { type ImportRecordInput, normalizeImportRecord } from "./normalizeImport";

/** What the agent who ships the goods needs to know. It holds nothing of the store's costs in pesos or its profit. */
export interface ImportAgentQuote {
  code: string;
  name: string;
  createdAt: string;
  currency: string;
  products: ImportAgentProduct[];
  summary: ImportAgentSummary;
}

/**
 * The list decides both what is copied and what `ImportAgentProduct` contains. A new field of
 * `ImportItem` stays out of the quote until it is named here, so check that the agent may see a
 * field before adding it.
 */
const AGENT_FIELDS = [
  "imageAsset",
  "name",
  "description",
  "technicalSpecs",
  "quantity",
  "unitPriceUsd",
  "totalPriceUsd",
  "boxes",
  "unitsPerBox",
  "boxWeightKg",
  "totalWeightKg",
  "boxDimensionsCm",
  "partialBox",
  "packingPlan",
  "totalCbm",
  "factoryAddress",
  "factoryContact",
  "supplierName",
  "supplierLink",
  "supplierSku",
  "notes",
] as const satisfies (keyof ImportItem)[];

export interface ImportAgentProduct extends Pick<ImportItem, (typeof AGENT_FIELDS)[number]> {
  /**
   * Both freights in dollars as one amount. Freight that was entered in pesos isn't part of it.
   */
  shippingUsd: number;
}

export interface ImportAgentSummary {
  /**
   * Counts the rows of the quote, not the units: 100 cups and 50 lamps are two lines.
   */
  productLines: number;
  supplierCount: number;
  totalProductsUsd: number;
  totalShippingUsd: number;
  totalOperationUsd: number;
  totalUnits: number;
  totalBoxes: number;
  totalWeightKg: number;
  totalCbm: number;
  totalVolumetricWeightKg: number;
  /**
   * The larger of the real and the volumetric weight, compared once for the whole shipment and not
   * product by product.
   */
  estimatedBillableWeightKg: number;
  volumetricDivisor: number;
}

/** The number of cubic centimetres that are charged as one kilogram. */
const VOLUMETRIC_DIVISOR = 5_000;
const CM3_PER_CBM = 1_000_000;

export function buildImportAgentQuote(importRecord: ImportRecordInput): ImportAgentQuote {
  const { code, name, createdAt, currency, items } = normalizeImportRecord(importRecord);
  const products = items.map(describeProduct);
  return { code, name, createdAt, currency, products, summary: sumUp(products) };
}

function describeProduct(item: ImportItem): ImportAgentProduct {
  const shown = Object.fromEntries(AGENT_FIELDS.map((field) => [field, item[field]])) as Omit<
    ImportAgentProduct,
    "shippingUsd"
  >;
  // Rounding to six decimals removes the noise of binary fractions: 0.1 + 0.2 gives 0.3 and not
  // 0.30000000000000004.
  return { ...shown, shippingUsd: roundTo(item.internalChinaFreightUsd + item.colombiaFreightUsd, 6) };
}

function sumUp(products: readonly ImportAgentProduct[]): ImportAgentSummary {
  const sum = (read: (product: ImportAgentProduct) => number, decimals: number) =>
    roundTo(
      products.reduce((total, product) => total + read(product), 0),
      decimals,
    );
  // A supplier is known by its name, otherwise by the factory's address, otherwise by the contact.
  // Products with the same text count as one supplier, and a product with none of the three adds
  // none.
  const suppliers = products.map(({ supplierName, factoryAddress, factoryContact }) =>
    firstText(supplierName, factoryAddress, factoryContact),
  );
  // The total of the operation is the sum of this figure and the shipping below, both already
  // rounded, so it agrees with the two amounts printed beside it.
  const totalProductsUsd = sum(({ totalPriceUsd }) => totalPriceUsd, 6);
  const totalShippingUsd = sum(({ shippingUsd }) => shippingUsd, 6);
  const totalWeightKg = sum((product) => product.totalWeightKg, 2);
  const totalCbm = sum((product) => product.totalCbm, 6);
  // A volume of 0.3 CBM is 300,000 cubic centimetres, which at 5,000 to the kilogram makes 60 kg.
  // If the goods weigh 50 kg, the billable weight is 60.
  const totalVolumetricWeightKg = roundTo((totalCbm * CM3_PER_CBM) / VOLUMETRIC_DIVISOR, 2);
  return {
    productLines: products.length,
    supplierCount: new Set(suppliers.filter(Boolean)).size,
    totalProductsUsd,
    totalShippingUsd,
    totalOperationUsd: roundTo(totalProductsUsd + totalShippingUsd, 6),
    totalUnits: sum(({ quantity }) => quantity, 2),
    totalBoxes: sum(({ boxes }) => boxes, 2),
    totalWeightKg,
    totalCbm,
    totalVolumetricWeightKg,
    estimatedBillableWeightKg: Math.max(totalWeightKg, totalVolumetricWeightKg),
    volumetricDivisor: VOLUMETRIC_DIVISOR,
  };
}

/** A copy of what the agent was given, and when. */
interface ImportQuoteRecord {
  id: string;
  /**
   * Ends with the time in milliseconds, so a later quote for the same import gets a key of its
   * own.
   */
  key: string;
  storeId: string;
  importId: string;
  type: string;
  createdAt: string;
  payload: ImportAgentQuote;
}

export async function saveImportAgentQuote(
  given: ImportRecordInput,
  { type = "agent_pdf" } = {},
): Promise<ImportQuoteRecord> {
  const importRecord = normalizeImportRecord(given);
  const { storeId, id: importId } = importRecord;
  // The quote and its log entry share this one time.
  const createdAt = new Date().toISOString();
  const quote: ImportQuoteRecord = {
    id: createImportId("import-quote"),
    key: `${buildImportRowKey(storeId, importId)}:quote:${Date.now()}`,
    storeId,
    importId,
    type,
    createdAt,
    payload: buildImportAgentQuote(importRecord),
  };
  // Both writes belong to one transaction, because the log entry refers to the quote by its id.
  await writeLocalDb(["import_quotes", "import_activity_logs"], async (transaction) => {
    await transaction.put("import_quotes", quote);
    await logImportActivity(transaction, {
      storeId,
      importId,
      createdAt,
      type: "agent_quote_generated",
      label: "PDF para agente generado",
      metadata: { quoteId: quote.id, productsCount: quote.payload.products.length },
    });
  });
  return quote;
}
