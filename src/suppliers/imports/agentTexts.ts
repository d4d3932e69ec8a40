/*
 * Puts the figures of an agent's quote into the Spanish texts that the PDF prints. The formatters
 * at the top fix how numbers, dollars, weights and sizes look, and the exported functions combine
 * them into lines or pairs of label and value. Nothing here measures or wraps text; that is left
 * to the code that draws it.
 */
import type { ImportAgentProduct, ImportAgentQuote, ImportAgentSummary } from "./agentQuote";
import type { BoxSize } from "./importRecord";

/**
 * Quantities, weights and volumes are written the Colombian way with at most two decimals:
 * 12345.678 becomes 12.345,68.
 */
const figureStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 2 });
/**
 * Dollars use the comma for thousands and the point for decimals, the reverse of the other
 * figures. Two decimals are always shown and up to six where they matter, so 2 becomes 2.00 while
 * a unit price of 0.0125 stays whole.
 */
const dollarStyle = new Intl.NumberFormat("en-US", { minimumFractionDigits: 2, maximumFractionDigits: 6 });

const formatFigure = (figure: number) => figureStyle.format(figure);
const formatDollars = (amount: number) => `US$ ${dollarStyle.format(amount)}`;
const formatKilograms = (weight: number) => `${formatFigure(weight)} kg`;
const formatSize = ({ length, width, height }: BoxSize) =>
  `${[length, width, height].map(formatFigure).join(" x ")} cm`;

/** Joins the parts of a line. The non-breaking space keeps the distance when the line is split into words. */
const joinParts = (...parts: string[]) => parts.filter(Boolean).join(" \u00a0|\u00a0 ");

export function describeQuote({ code, createdAt, products }: ImportAgentQuote): string {
  // An import without a date gets today's. An unreadable date becomes an empty text, which
  // `joinParts` leaves out together with its separator; without the check the header would say
  // "Invalid Date". The day is that of the device's time zone.
  const date = createdAt ? new Date(createdAt) : new Date();
  const day = Number.isNaN(date.getTime()) ? "" : date.toLocaleDateString("es-CO");
  return joinParts(code, day, `${products.length} referencias`);
}

/** Lists the lines that tell the agent about a product. */
export function listProductDetails(product: ImportAgentProduct): string[] {
  const { quantity, unitPriceUsd, totalPriceUsd, shippingUsd, boxes, partialBox, supplierSku, notes } = product;
  // Entries that don't apply are `false` or an empty text here and are filtered out below.
  // Shipping appears from the first cent, with the sum beside it: 200 for the goods and 15.5 for
  // shipping give US$ 215.50. The supplier, the address and the contact keep their lines even when
  // empty, so that the agent sees what is not registered.
  const lines = [
    joinParts(
      `Cantidad: ${formatFigure(quantity)}`,
      `Unidad: ${formatDollars(unitPriceUsd)}`,
      `Productos: ${formatDollars(totalPriceUsd)}`,
    ),
    shippingUsd > 0 &&
      joinParts(
        `Envios USD: ${formatDollars(shippingUsd)}`,
        `Productos + envios: ${formatDollars(totalPriceUsd + shippingUsd)}`,
      ),
    joinParts(
      `Cajas: ${formatFigure(boxes)}`,
      `Unidades/caja: ${formatFigure(product.unitsPerBox)}`,
      `Peso total: ${formatKilograms(product.totalWeightKg)}`,
    ),
    joinParts(
      `Caja: ${formatSize(product.boxDimensionsCm)}`,
      `Peso/caja: ${formatKilograms(product.boxWeightKg)}`,
      `Volumen: ${formatFigure(product.totalCbm)} CBM`,
    ),
    product.packingPlan.hasPartialBox &&
      joinParts(
        `Caja parcial: ${formatFigure(partialBox.units)} unidades`,
        formatSize(partialBox.dimensionsCm),
        formatKilograms(partialBox.weightKg),
      ),
    joinParts(`Proveedor: ${product.supplierName || "No registrado"}`, supplierSku && `SKU: ${supplierSku}`),
    `Direccion: ${product.factoryAddress || "No registrada"}`,
    `Contacto: ${product.factoryContact || "No registrado"}`,
    notes && `Notas: ${notes}`,
  ];
  return lines.filter((line) => typeof line === "string" && line !== "") as string[];
}

/**
 * The order is the layout, because the summary is filled in rows of three: first the dollars, then
 * the counts, then weight and volume. Adding or removing an entry shifts those after it.
 */
export function listSummaryFigures(summary: ImportAgentSummary): { label: string; value: string }[] {
  return [
    { label: "Productos USD", value: formatDollars(summary.totalProductsUsd) },
    { label: "Envios USD", value: formatDollars(summary.totalShippingUsd) },
    { label: "Total operacion USD", value: formatDollars(summary.totalOperationUsd) },
    { label: "Unidades", value: formatFigure(summary.totalUnits) },
    { label: "Cajas", value: formatFigure(summary.totalBoxes) },
    { label: "Proveedores", value: formatFigure(summary.supplierCount) },
    { label: "Peso real total", value: formatKilograms(summary.totalWeightKg) },
    { label: "Volumen total", value: `${formatFigure(summary.totalCbm)} CBM` },
    { label: "Peso facturable estimado", value: formatKilograms(summary.estimatedBillableWeightKg) },
  ];
}

/**
 * Names the divisor beside the weight, because the result depends on it: 0.3 CBM gives 60 kg at
 * 5000. The divisor is printed without a separator for thousands.
 */
export function describeVolumetricWeight({ totalVolumetricWeightKg, volumetricDivisor }: ImportAgentSummary): string {
  const weight = formatKilograms(totalVolumetricWeightKg);
  return `Peso volumetrico estimado: ${weight} con divisor ${volumetricDivisor} cm3/kg. Confirmar tarifa y divisor con la agencia.`;
}
