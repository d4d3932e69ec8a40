import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { roundStock } from "../../goods/stock/availableStock";
import { getStockCountKey } from "../counts/countedItems";
import { HAND_MOVEMENTS } from "./handMovements";
import type { ProductsById } from "./movementLines";
import {
  buildInventoryMovementRow,
  findResponsible,
  type InventoryMovementRow,
  readFirstNumber,
  readMovementTime,
} from "./movementRow";
import { collectForgottenLots } from "./receivedLots";

/** A change of stock by hand, as the device's log, the cloud or a closed count has it. */
export type InventoryMovementAdjustment = Fields;

const COUNT_ADJUSTMENT = "inventory_verification_adjustment";

const SOURCES: Record<string, string> = HAND_MOVEMENTS;

export function collectAdjustmentMovementRows(
  adjustment: InventoryMovementAdjustment,
  index: number,
  products: ProductsById,
): InventoryMovementRow[] {
  const { createdAt, completedAt, updatedAt, sessionId } = adjustment;
  const difference = readFirstNumber(adjustment.difference) ?? 0;
  const source = SOURCES[toText(adjustment.type)] ?? "Ajuste de inventario";
  const productId = firstText(adjustment.productId, adjustment.sourceGroupId);
  const product = products.get(productId);
  const { productNameSnapshot, sourceComponentName, skuOrBarcode, variantNameSnapshot } = adjustment;
  return buildInventoryMovementRow({
    id: firstText(adjustment.id) || [source, firstText(sessionId, createdAt), productId, index].join(":"),
    type: difference > 0 ? "entry" : "exit",
    source,
    productId,
    componentId: nameComponent(adjustment),
    quantity: Math.abs(difference),
    productName: firstText(productNameSnapshot, sourceComponentName, product?.name, "Producto"),
    sku: firstText(skuOrBarcode, product?.barcode, product?.sku),
    variantName: variantNameSnapshot,
    time: readMovementTime(createdAt, completedAt, updatedAt),
    reference: firstText(adjustment.reference, sessionId, "Ajuste"),
    responsible: findResponsible(adjustment),
    stockBefore: readFirstNumber(adjustment.stockBefore, adjustment.virtualStock, adjustment.previousStock),
    stockAfter: readFirstNumber(adjustment.stockAfter, adjustment.physicalStock, adjustment.newStock),
    notes: firstText(adjustment.note, adjustment.motivo),
  });
}

/** Lists what closed counts have corrected. Anybody may add one: with an id, its items could replace other movements. */
export function collectStockCountAdjustments(histories: readonly object[]): InventoryMovementAdjustment[] {
  return histories.flatMap((record) => {
    const history = record as Fields;
    const shared = {
      id: "",
      type: COUNT_ADJUSTMENT,
      createdAt: history.completedAt || history.createdAt,
      sessionId: findSessionId(history),
      profileId: history.createdByProfileId,
      profileName: history.createdByProfileName,
    };
    return asArray(history.items)
      .map(toFields)
      .filter(({ resolution }) => toText(resolution).trim().toLowerCase() === "adjust")
      .map((item) => ({ ...item, ...nameProduct(item), difference: readDifference(item), ...shared }));
  });
}

/** Returns the id of the count's session. The id of a closed count consists of it and the time of the end. */
function findSessionId({ sessionId, id, completedAt }: Fields): string {
  const name = firstText(sessionId, id);
  const ending = `-${toTimestampMs(completedAt)}`;
  return name.endsWith(ending) ? name.slice(0, -ending.length) : name;
}

/** Returns the id of the product. A count lists components separately, but their stock belongs to their group. */
function nameProduct({ productId, sourceGroupId, sourceComponentId }: Fields) {
  return { productId: (firstText(sourceComponentId) && firstText(sourceGroupId)) || productId };
}

/**
 * Returns the units that were really corrected. They can be fewer than counted, since some may have been sold
 * meanwhile.
 */
function readDifference({ stockBefore, stockAfter, difference }: Fields): number {
  const [before, after] = [readFirstNumber(stockBefore), readFirstNumber(stockAfter)];
  return before === null || after === null ? (readFirstNumber(difference) ?? 0) : roundStock(after - before);
}

interface ToldAdjustments {
  /** The entries in this device's log. */
  logged: readonly object[];
  /** The corrections by closed counts. */
  counted?: readonly InventoryMovementAdjustment[];
  /**
   * The cloud's entries, which every device reads. They contain all movements by hand since the cloud began to note
   * them.
   */
  noted?: readonly InventoryMovementAdjustment[];
  products?: readonly InventoryProduct[];
}

/**
 * Lists each change of stock once, even if several sources report it. The device that made a change has it in its log
 * too, and a count is also in its history. Two devices that counted the same shelf, without knowing of each other, each
 * report the whole correction.
 */
export function mergeMovementAdjustments({
  logged,
  counted = [],
  noted = [],
  products = [],
}: ToldAdjustments): InventoryMovementAdjustment[] {
  const countedKeys = new Set(counted.map(getAdjustmentKey));
  const notedChanges = new Set(noted.map(({ changeId }) => changeId).filter(Boolean));
  const ownEntries = logged.map(toFields).filter((entry) => {
    const isCounted = entry.type === COUNT_ADJUSTMENT && countedKeys.has(getAdjustmentKey(entry));
    return !isCounted && !notedChanges.has(entry.changeId);
  });
  const received = collectForgottenLots(products, [...noted, ...ownEntries]);
  const others = leaveOutOlderTwins(ownEntries, [...noted, ...received]);
  const told = describeNotedCounts([...leaveAlone(counted, noted), ...others], noted);
  return followCounts([...told, ...received], new Map(products.map((product) => [product.id, product])));
}

/**
 * Removes the device's older entries that another source reports too. Those entries don't have the id of their change.
 */
function leaveOutOlderTwins(
  entries: readonly InventoryMovementAdjustment[],
  others: readonly InventoryMovementAdjustment[],
): InventoryMovementAdjustment[] {
  const nameUnits = ({ productId, difference }: Fields) => `${productId}:${difference}`;
  const twins = others.map(nameUnits);
  return entries.filter((entry) => {
    const place = entry.changeId || !toText(entry.type).startsWith("manual") ? -1 : twins.indexOf(nameUnits(entry));
    if (place >= 0) twins.splice(place, 1);
    return place < 0;
  });
}

const nameCount = (count: Fields) => `${nameShelf(count)}:${count.countedAt}`;

/**
 * Lets a count of which the cloud knows nothing tell of itself alone. Anybody may add one, and with its correction what others
 * have found missing would seem to be found before.
 */
function leaveAlone(
  counted: readonly InventoryMovementAdjustment[],
  noted: readonly InventoryMovementAdjustment[],
): InventoryMovementAdjustment[] {
  const known = new Set(noted.map(nameCount));
  return counted.map((count) => (known.has(nameCount(count)) ? count : { ...count, correction: undefined }));
}

/**
 * Joins the reports of each count. The cloud knows how many units it has corrected, and the count knows who took it and
 * why.
 */
function describeNotedCounts(
  told: readonly InventoryMovementAdjustment[],
  noted: readonly InventoryMovementAdjustment[],
): InventoryMovementAdjustment[] {
  const counts = new Map(noted.filter(({ countedAt }) => countedAt).map((count) => [nameCount(count), count]));
  const described = told.map((entry) => {
    const count = entry.countedAt ? counts.get(nameCount(entry)) : undefined;
    if (!count) return entry;
    counts.delete(nameCount(entry));
    const { stockBefore, stockAfter, virtualStock, physicalStock, ...rest } = entry;
    return { ...rest, difference: count.difference, correction: count.correction };
  });
  return [...described, ...noted.filter((entry) => !entry.countedAt || counts.get(nameCount(entry)) === entry)];
}

/**
 * Corrects the units that each count has moved: they are the difference between its total correction and that of the
 * count before. For the last count, the product has the better total, because the units of sales that arrived later
 * weren't missing.
 */
function followCounts(
  adjustments: readonly InventoryMovementAdjustment[],
  products: ProductsById,
): InventoryMovementAdjustment[] {
  const lastCorrections = new Map<string, number>();
  const followed = new Map<InventoryMovementAdjustment, InventoryMovementAdjustment>();
  const counts = adjustments.filter(({ countedAt, correction }) => countedAt && readFirstNumber(correction) !== null);
  counts.sort((a, b) => toText(a.countedAt).localeCompare(toText(b.countedAt)));
  const lastCounts = new Map(counts.map((count) => [nameShelf(count), count]));
  for (const count of counts) {
    const shelf = nameShelf(count);
    const last = lastCorrections.get(shelf);
    const said = Number(count.correction);
    const isLast = lastCounts.get(shelf) === count;
    const correction = (isLast ? findCorrection(count, products) : undefined) ?? said;
    lastCorrections.set(shelf, correction);
    const moved = last === undefined ? Number(count.difference) + correction - said : correction - last;
    const difference = roundStock(moved);
    if (difference === readFirstNumber(count.difference)) continue;
    const { stockBefore, stockAfter, virtualStock, physicalStock, ...rest } = count;
    followed.set(count, { ...rest, difference });
  }
  return adjustments.map((adjustment) => followed.get(adjustment) ?? adjustment);
}

const nameComponent = ({ sourceComponentId, componentId }: Fields) => firstText(sourceComponentId, componentId);

const nameShelf = (count: Fields) => [count.productId, nameComponent(count)].join(":");

const findCorrection = (count: Fields, products: ProductsById) =>
  products.get(firstText(count.productId))?.stockCounts?.[getStockCountKey(nameComponent(count))]?.correction;

function getAdjustmentKey({ sessionId, productId, sourceComponentId, componentId, difference }: Fields): string {
  const names = [firstText(sessionId), firstText(productId), firstText(sourceComponentId, componentId)];
  return [...names, readFirstNumber(difference) ?? 0].join(":");
}
