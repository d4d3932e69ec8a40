import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { stockClient } from "../../core/backend/backendClients";
import { firstText } from "../../core/rules/text";
import type { ImportSource, InventoryProduct } from "../../goods/model/productRecord";
import { getMoveTime } from "../../inventory/stock/operationTransaction";
import { createCloudProduct, takeOverCloudProduct } from "../../inventory/sync/cloudProduct";
import { forgetUploads, readOwnProduct, uploadPhotosOfChange } from "../../inventory/sync/inventoryMediaSync";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { dropRecordStamps } from "../../local-first/recordStamps";
import { type OutboxHandler, refuse } from "../../local-first/sync/outboxHandlerTable";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { findImportSource, getImportKey, knowsImport, listImportKeys, reverseImport } from "../imports/importedStock";
import { type ImportStockChange, identifyUnits } from "../imports/importStockChange";

/** The cloud adds the units to what it has by then, or takes them back, once for each receipt. */
export const syncImportInventoryProduct: OutboxHandler = async (operation, session) => {
  const product = readOwnProduct(operation);
  const productId = firstText(product?.id, operation.entityId);
  if (!product) return refuse("import-inventory-product-invalid", { productId });
  await requireEarlierChanges(operation);
  const change = { ...(operation.payload as unknown as ImportStockChange), product };
  const synced = await (change.mode === "reversal" ? sendReversal : sendReceipt)(session, operation, change);
  if (!synced) return refuse("import-inventory-product-id-conflict", { productId });
  await takeOverCloudProduct(session, operation, synced);
  forgetUploads(operation);
  session.noteCloudChange(["inventory"], "outbox-import-inventory");
  return { summary: { productId, sourceKey: getImportKey(identifyUnits(change)) } };
};

/** Undefined, here and below, for what the cloud can't take. */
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
    // Its variant can be gone by now: then somebody has to say where the units are.
    return moved.product && knowsImport(moved.product, source) ? moved.product : undefined;
  };
  const create = async () => {
    const uploaded = await uploadPhotosOfChange(session, operation, product);
    // Whoever made it finds it there, without units that aren't.
    const units = areElsewhere ? reverseImport(uploaded, source, { isNewProduct: true }) : {};
    return createCloudProduct(session, operation, dropRecordStamps({ ...uploaded, ...units }));
  };
  // Another device that received the same import can make the product in between.
  return (await add()) ?? (await create()) ?? add();
}

interface UnitsToMove {
  productId: string;
  mode: ImportStockChange["mode"];
  source: ImportSource;
  /** Of units that come in. */
  receivedAt?: string;
  orderedQuantity?: number;
  isFirstEntry?: boolean;
  /** Of those that this till had in the product: by them the cloud tells what another has entered meanwhile. */
  knownKeys?: readonly string[];
  /** Of units that go out again. */
  isConfigured?: boolean;
  isNewProduct?: boolean;
}

interface MovedUnits {
  product: InventoryProduct | null;
  /** Another till has put them into another product. */
  areElsewhere?: boolean;
}

/** Who may receive an import needn't be allowed to edit products: a function does it, and works out what becomes of them. */
function moveUnits({ ownerUid }: SyncSession, operation: OutboxOperation, units: UnitsToMove): Promise<MovedUnits> {
  const { storeId, clientMutationId, profileId } = operation;
  const change = { ownerUid, storeId, clientMutationId, profileId, happenedAt: getMoveTime(operation) };
  return awaitCloudWrite(() => stockClient.moveImportedUnits<MovedUnits>({ ...change, ...units }));
}
