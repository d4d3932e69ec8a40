/*
 * Derives the warnings about an import from its costing. A fixed table pairs the type and label of
 * each warning with a test on the costing, and the list function keeps the entries whose test
 * holds, in the order of the table. Nothing is stored, so the same costing gives the same
 * warnings.
 */
import type { ImportCosting } from "./costing";
import type { CalculatedImportItem } from "./importRecord";

interface ImportWarning {
  type: string;
  label: string;
}

/**
 * Turns a test of one item into a test of the whole costing. One matching item is enough, and an
 * import without items gets none of these warnings.
 */
const anyItem =
  (isMissing: (item: CalculatedImportItem) => boolean) =>
  ({ items }: ImportCosting) =>
    items.some(isMissing);

const WARNINGS: (ImportWarning & { applies: (costing: ImportCosting) => boolean })[] = [
  {
    type: "trm_missing",
    label: "Falta tasa efectiva",
    // A rate of exactly 1 counts as missing too.
    applies: ({ exchangeRate }) => exchangeRate.effectiveRate <= 1,
  },
  {
    type: "low_margin",
    label: "Hay productos con margen bajo",
    applies: ({ totals }) => totals.lowMarginCount > 0,
  },
  {
    type: "sale_price_missing",
    label: "Faltan precios de venta",
    applies: anyItem(({ salePriceCop }) => !salePriceCop),
  },
  {
    type: "logistics_missing",
    label: "Faltan peso o medidas",
    applies: anyItem(({ totalCbm, totalWeightKg }) => !totalCbm || !totalWeightKg),
  },
  {
    type: "partial_box_logistics_missing",
    label: "Faltan datos de la última caja parcial",
    applies: anyItem(({ packingPlan, partialBox }) => {
      const { length, width, height } = partialBox.dimensionsCm;
      // A zero counts as missing: with a weight but sides of 40, 30 and 0 the warning still
      // appears. Without a partial box the measures don't matter.
      return packingPlan.hasPartialBox && !(partialBox.weightKg && length && width && height);
    }),
  },
  {
    type: "image_missing",
    label: "Hay productos sin foto",
    applies: anyItem(({ imageAsset }) => !imageAsset),
  },
  {
    type: "supplier_missing",
    label: "Falta proveedor o contacto",
    applies: anyItem(({ supplierName, factoryContact }) => !supplierName && !factoryContact),
  },
  {
    type: "costs_unconfirmed",
    label: "Costos de importación sin confirmar",
    applies: ({ totals }) => totals.totalGlobalCostsCop <= 0,
  },
];

/** Lists what an import still lacks. These are only warnings: the person can go on without fixing them. */
export function listImportWarnings(costing: ImportCosting): ImportWarning[] {
  // Leaves `applies` out, so that callers get plain data.
  return WARNINGS.filter(({ applies }) => applies(costing)).map(({ type, label }) => ({ type, label }));
}
