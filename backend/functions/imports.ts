import { sanitizeForCloudWrite, toFields } from "../../src/core/rules/cloudValues";
import { asArray, cutText, toText } from "../../src/core/rules/text";
import type { ImportSource, InventoryProduct, ProductPatch } from "../../src/goods/model/productRecord";
import { readMoveTime } from "../../src/inventory/counts/stockChanges";
import { hasTakenChange, type TakenChange, takeChange } from "../../src/inventory/sync/takenChange";
import { dropPendingMarks } from "../../src/local-first/recordStamps";
import {
  isMoreThanOrdered,
  knowsImport,
  listEnteredOfLine,
  receiveImportOnce,
  reverseImport,
} from "../../src/suppliers/imports/importedStock";
import { normalizeImportTransfer } from "../../src/suppliers/imports/normalizeImport";
import { isRecord } from "../exchange";
import { readDocument } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import type { FunctionGroup } from "../functionCall";
import { readNumber, readRecords, readText } from "../plainData";
import { accountDataPath, changeRefused, type PlainDocuments } from "../plainDocuments";
import { importKeeper, inventoryEditor } from "../rights/profileRights";
import { noteStockEdit } from "../stock/stockHistory";

export const importFunctions: FunctionGroup = {
  /**
   * Adds units that came with an import to a product, or takes them out again, once for each receipt. People who work
   * with imports may do this without the right to edit products, since stock, cost and price are calculated here.
   * Returns the product as it is afterwards, or null when the store has none with this id.
   */
  importMoveUnits(request, call) {
    const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
    const { ownerUid, storeId } = place;
    const productId = readText(request, "productId");
    if (!call.actsForStore(place, [importKeeper])) throw changeRefused();
    const account = call.accountDocuments(ownerUid);
    const source = readSource(request);
    const importRecord = source.importId ? account.get("imports", source.importId) : undefined;
    const areElsewhere = request.isFirstEntry === true && areInOtherProducts(account, importRecord, request);
    const stored = account.get("inventory", productId);
    if (!stored || (readText(stored, "storeId") || storeId) !== storeId) return { product: null, areElsewhere };

    const current = dropPendingMarks({ ...stored, id: productId }) as InventoryProduct;
    const change: TakenChange = {
      clientMutationId: readShortText(request, "clientMutationId"),
      profileId: readShortText(request, "profileId"),
      happenedAt: readMoveTime(readText(request, "happenedAt"), call.now),
      importMove: request.mode === "reversal" ? "reversal" : "entry",
    };
    const patch = hasTakenChange(current, change)
      ? undefined
      : moveUnits(current, source, { ...request, areElsewhere });
    if (!patch) return { product: { ...current } };
    // Units that the product lists may leave it even if their import was deleted since.
    const isOfImport = knowsImport(current, source) || bringsItem(importRecord, storeId, source);
    if (!isOfImport && !call.actsForStore(place, [inventoryEditor])) throw changeRefused();
    const path = `${accountDataPath(ownerUid)}inventory/${productId}`;
    const before = readDocument(call.draft, path);
    const fields = { ...takeChange(current, patch, change), storeId, updatedAt: call.now };
    account.update("inventory", productId, sanitizeForCloudWrite(fields));
    const after = readDocument(call.draft, path);
    if (after) noteStockEdit(call.draft, call.caller, { path, before, after });
    return { product: { ...account.get("inventory", productId), id: productId } };
  },
};

function moveUnits(current: InventoryProduct, source: ImportSource, request: PlainRecord): ProductPatch | undefined {
  if (request.mode === "reversal") {
    return reverseImport(current, source, {
      stockToEnter: source.quantity,
      isConfigured: request.isConfigured === true,
      isNewProduct: request.isNewProduct === true,
    });
  }
  const orderedQuantity = readNumber(request, "orderedQuantity") || undefined;
  const knownKeys = asArray(request.knownKeys).map(toText);
  return receiveImportOnce(current, source, readShortText(request, "receivedAt"), {
    knownKeys,
    orderedQuantity,
    areElsewhere: request.areElsewhere === true,
  });
}

/**
 * Returns whether other products already have everything that was ordered. Two tills that can't reach each other can
 * put the same goods into two products: one into a lamp that the store had, the other into a new one.
 */
function areInOtherProducts(
  account: PlainDocuments,
  importRecord: PlainRecord | undefined,
  request: PlainRecord,
): boolean {
  const { importedItemIds, inventoryProductIds } = normalizeImportTransfer(toFields(importRecord?.inventoryTransfer));
  const source = readSource(request);
  if (!source.importItemId || !importedItemIds.includes(source.importItemId)) return false;
  const others = inventoryProductIds.filter((id) => id !== request.productId);
  const entered = others.flatMap((id) => {
    const product = account.get("inventory", id);
    return product ? listEnteredOfLine({ ...product, id } as InventoryProduct, source) : [];
  });
  return entered.length > 0 && isMoreThanOrdered([...entered, source], readNumber(request, "orderedQuantity"));
}

/** Reads a text that the product keeps. Everybody who buys can send one, and a product that is full takes no sale. */
const readShortText = (record: PlainRecord, name: string) => cutText(readText(record, name), LONGEST_TEXT);
const LONGEST_TEXT = 200;

const SOURCE_TEXTS = ["importId", "importCode", "importItemId", "receiptId", "variantId", "componentId"] as const;

function readSource({ source }: PlainRecord): ImportSource {
  const given = isRecord(source) ? source : {};
  const texts = SOURCE_TEXTS.map((name) => [name, readShortText(given, name)]).filter(([, text]) => text);
  const [quantity, unitCost] = ["quantity", "unitCost"].map((name) => Math.max(0, readNumber(given, name)));
  return { ...Object.fromEntries(texts), quantity, unitCost };
}

/** Returns whether the store has this import, with this item on its list. */
const bringsItem = (importRecord: PlainRecord | undefined, storeId: string, { importItemId }: ImportSource) =>
  importRecord !== undefined &&
  readText(importRecord, "storeId") === storeId &&
  readRecords(importRecord, "items").some(({ id }) => id === importItemId);
