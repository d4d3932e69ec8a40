import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { stockClient } from "../../core/backend/backendClients";
import { firstText } from "../../core/rules/text";
import type { ImportSource, InventoryProduct } from "../../goods/model/productRecord";
import { getMoveTime } from "../../inventory/stock/operationTransaction";
import { createCloudProduct, refuseProduct, takeOverCloudProduct } from "../../inventory/sync/cloudProduct";
import { forgetUploads, readOwnProduct, uploadPhotosOfChange } from "../../inventory/sync/inventoryMediaSync";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { dropRecordStamps } from "../../local-first/recordStamps";
import { CloudCopies } from "../../local-first/sync/cloudCopies";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { findImportSource, getImportKey, knowsImport, listImportKeys, reverseImport } from "../imports/importedStock";
import { type ImportStockChange, identifyUnits } from "../imports/importStockChange";

/** Lets the cloud add the units of a receipt to its current stock, or take them back. Each happens only once. */
export const syncImportInventoryProduct: OutboxHandler = async (operation, session) => {
  const product = readOwnProduct(operation);
  const productId = firstText(product?.id, operation.entityId);
  if (!product) return refuse("import-inventory-product-invalid", { productId });
  await requireEarlierChanges(operation);
  const change = { ...(operation.payload as unknown as ImportStockChange), product };
  const synced = await (change.mode === "reversal" ? sendReversal : sendReceipt)(session, operation, change);
  if (!synced) {
    const isThere = await new CloudCopies(session.ownerUid).get("inventory", productId);
    const error = "import-inventory-product-id-conflict";
    return isThere ? refuse(error, { productId }) : refuseProduct(session, operation, productId);
  }
  await takeOverCloudProduct(session, operation, synced);
  forgetUploads(operation);
  session.noteCloudChange(["inventory"], "outbox-import-inventory");
  return { summary: { productId, sourceKey: getImportKey(identifyUnits(change)) } };
};

/** Resolves to undefined when the cloud can't accept the change. */
type Sending = Promise<InventoryProduct | undefined>;

async function sendReversal(session: SyncSession, operation: OutboxOperation, change: ImportStockChange): Sending {
  const { stockToEnter, isConfigured, isNewProduct } = change.receiptEntry;
  const source = { ...identifyUnits(change), quantity: stockToEnter };
  const units = { productId: change.product.id, mode: "reversal", source, isConfigured, isNewProduct } as const;
  return (await moveUnits(session, operation, units)).product ?? undefined;
}

async function sendReceipt(session: SyncSession, operation: OutboxOperation, change: ImportStockChange): Sending {
  const { product, orderedQuantity, isFirstEntry } = change;
  const source = findImportSource(product);
  if (!source) return undefined;
  let areElsewhere = false;
  const add = async () => {
    const moved = await moveUnits(session, operation, {
      productId: product.id,
      mode: "apply",
      source,
      receivedAt: product.updatedAt ?? operation.createdAtLocal,
      orderedQuantity,
      isFirstEntry,
      knownKeys: listImportKeys(product),
    });
    areElsewhere = moved.areElsewhere === true;
    // The variant may have been deleted meanwhile. Then somebody has to decide where the units belong.
    return moved.product && knowsImport(moved.product, source) ? moved.product : undefined;
  };
  const create = async () => {
    const uploaded = await uploadPhotosOfChange(session, operation, product);
    // The product is created even if another till has put the units into a different product, but then without those
    // units.
    const units = areElsewhere ? reverseImport(uploaded, source, { isNewProduct: true }) : {};
    return createCloudProduct(session, operation, dropRecordStamps({ ...uploaded, ...units }));
  };
  // Another device that received the same import may have created the product in between, so the units are added again.
  return (await add()) ?? (await create()) ?? add();
}

interface UnitsToMove {
  productId: string;
  mode: ImportStockChange["mode"];
  source: ImportSource;
  /** This and the next two fields are for units that come in. */
  receivedAt?: string;
  orderedQuantity?: number;
  isFirstEntry?: boolean;
  /**
   * The keys of the units that this till already had in the product. They tell the cloud what other tills have entered
   * meanwhile.
   */
  knownKeys?: readonly string[];
  /** This and the next field are for units that are taken back. */
  isConfigured?: boolean;
  isNewProduct?: boolean;
}

interface MovedUnits {
  product: InventoryProduct | null;
  /** True when another till has put the units into a different product. */
  areElsewhere?: boolean;
}

/**
 * Moves the units with a function of the cloud, because people who may receive an import aren't always allowed to edit
 * products. The function also computes the resulting product.
 */
function moveUnits({ ownerUid }: SyncSession, operation: OutboxOperation, units: UnitsToMove): Promise<MovedUnits> {
  const { storeId, clientMutationId, profileId } = operation;
  const change = { ownerUid, storeId, clientMutationId, profileId, happenedAt: getMoveTime(operation) };
  return awaitCloudWrite(() => stockClient.moveImportedUnits<MovedUnits>({ ...change, ...units }));
}
