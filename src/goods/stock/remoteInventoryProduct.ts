import { type DocumentReference, getDocFromServer, updateDoc } from "firebase/firestore";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { isPermissionDeniedError } from "../../core/backend/cloudErrors";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { runNonCriticalWrite } from "../../core/backend/nonCriticalWrites";
import { isValidDocumentId } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { InventoryProduct } from "../model/productRecord";
import { relinkProductComponentGroups } from "./componentGroupLinks";
import {
  type InventoryReferenceResolution,
  type PreferredType,
  resolveInventoryReference,
} from "./inventoryReferences";
import { createInventorySyncError } from "./inventorySyncError";

export interface MissingInventoryProduct {
  productId: string;
  name: string;
  reason: "invalid-inventory-doc-id" | "unresolved-inventory-reference" | "missing-remote-inventory";
  /** The message for the seller, where the reference itself is broken. */
  message?: string;
}

export type RemoteInventoryRead =
  { product: InventoryProduct; missing?: undefined } | { product?: undefined; missing: MissingInventoryProduct };

export interface RemoteInventoryOptions {
  /** What the device knows. */
  activeInventory: readonly InventoryProduct[];
  activeStoreId: string;
  /** The name to show for records that the device doesn't know. */
  fallbackName?: string;
  /** The account that the records belong to. */
  ownerUid?: string;
  /** Sales that go to the cloud one after another share what they read. */
  readDocument?: ReadInventoryDocument;
}

/** Undefined for what the cloud doesn't have. */
type ReadInventoryDocument = (reference: DocumentReference) => Promise<object | undefined>;

/**
 * The cloud's copy of a product or of a group of components, whatever an older record calls it. Where the copy itself is
 * old, and lacks its store or its groups' ids, it gets them here and in the cloud.
 */
export async function resolveRemoteInventoryProduct({
  reference: requested,
  preferredType = "any",
  activeInventory,
  activeStoreId,
  fallbackName = "Producto o grupo de componentes",
  ownerUid = getAccountDataOwner(),
  readDocument = readFromServer,
}: RemoteInventoryOptions & { reference: string; preferredType?: PreferredType }): Promise<RemoteInventoryRead> {
  const resolution = resolveInventoryReference({ activeInventory, reference: requested, preferredType });
  const { productId } = resolution;
  const name = firstText(resolution.product?.name, fallbackName);
  if (!isValidDocumentId(productId)) return { missing: describeBrokenReference(resolution, name, preferredType) };

  const reference = ownerDoc(ownerUid, "inventory", productId);
  const document = await explainRefusal(
    readDocument(reference),
    productId,
    `${name} no se pudo leer en inventario remoto: no tiene permisos, no tiene storeId o pertenece a otra tienda.`,
  );
  if (!document) return { missing: { productId, name, reason: "missing-remote-inventory" } };
  const stored = { ...document, id: productId } as InventoryProduct;
  const isKnown = resolution.product !== undefined;
  const owned =
    firstText(stored.storeId) === activeStoreId
      ? stored
      : await claimRecord(reference, stored, activeStoreId, isKnown, name);
  const { product, patch } = relinkProductComponentGroups(owned, activeInventory);
  if (patch) runNonCriticalWrite("inventory links", () => relinkStoredRecord(reference, activeInventory));
  return { product };
}

function describeBrokenReference(
  { requestedId, source }: InventoryReferenceResolution,
  name: string,
  preferredType: PreferredType,
): MissingInventoryProduct {
  const field = preferredType === "componentGroup" ? "componentGroupId" : "productId";
  return {
    productId: requestedId,
    name,
    reason: source === "invalid-reference" ? "invalid-inventory-doc-id" : "unresolved-inventory-reference",
    message: `${name} tiene una referencia de inventario corrupta en ${field}: "${requestedId || "vacio"}". Debe repararse al ID real del producto o grupo de componentes.`,
  };
}

async function readFromServer(reference: DocumentReference): Promise<object | undefined> {
  return (await getDocFromServer(reference)).data();
}

/** Old records don't say which store they belong to. One that this store's device knows is its own. */
async function claimRecord(
  reference: DocumentReference,
  record: InventoryProduct,
  storeId: string,
  isKnown: boolean,
  name: string,
): Promise<InventoryProduct> {
  if (firstText(record.storeId) || !isKnown) {
    throw createInventorySyncError(
      `${firstText(record.name, name)} no pertenece a esta tienda o no tiene storeId valido. No se puede procesar hasta reparar inventario.`,
      { quorviInventoryProductId: record.id },
    );
  }
  await explainRefusal(
    awaitCloudWrite(() => updateDoc(reference, { storeId, updatedAt: getCloudTime() })),
    record.id,
    `${name} existe, pero no se pudo reparar su storeId por permisos. Revisa que el producto/grupo pertenezca a esta tienda.`,
  );
  return { ...record, storeId };
}

/**
 * Replaces a refusal by a message for the seller. Other failures pass unchanged: without a network, the sale goes on
 * with what the device knows.
 */
async function explainRefusal<Result>(work: Promise<Result>, productId: string, message: string): Promise<Result> {
  try {
    return await work;
  } catch (error) {
    if (!isPermissionDeniedError(error)) throw error;
    throw createInventorySyncError(message, { quorviInventoryProductId: productId }, error);
  }
}

/**
 * Works on the record as it is by then: a sale of another till may have changed its variants' stock. Its new time has the
 * other devices read it.
 */
function relinkStoredRecord(reference: DocumentReference, activeInventory: readonly InventoryProduct[]): Promise<void> {
  return runCloudTransaction(reference.firestore, async (transaction) => {
    const snapshot = await transaction.get(reference);
    if (!snapshot.exists()) return;
    const { patch } = relinkProductComponentGroups(snapshot.data() as InventoryProduct, activeInventory);
    if (patch) transaction.update(reference, { ...patch, updatedAt: getCloudTime() });
  });
}
