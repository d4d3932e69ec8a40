import { permissionCatalog } from "../src/core/rules/permissions";
import { isStoreDeleted } from "./deletion/deletedStores";
import type { RunChange } from "./draft";
import type { PlainRecord } from "./firestore/values";
import { accountDataPath, PlainDocuments } from "./plainDocuments";
import { shopGoods } from "./samples/catalog";
import { createSampleCustomers } from "./samples/customers";
import { addSampleOrders } from "./samples/orders";
import { addSamplePayments } from "./samples/payments";
import { hashSamplePin } from "./samples/pin";
import { createSampleCategories, createSampleProducts } from "./samples/products";
import { type FilePlaces, sendPhotos } from "./samples/sentPhotos";
import type { SecretBox } from "./secretBox";

export const SAMPLE_STORE_ID = "la-esquina";
/** The address where carriers fetch parcels. The carriers' account still has to be connected. */
const sampleWarehouse = {
  shippingOriginAddress: "Calle 45 # 13-20",
  shippingOriginCity: "BOGOTA D.C.",
  shippingOriginDepartment: "BOGOTA D.C.",
  shippingOriginCode: "11001000",
  shippingOriginLabel: "BOGOTA D.C.",
};
/**
 * Adds the sample store to an account. If the account has it already, the owner's changes are kept. Without `files` the
 * photos are stored inside the records.
 */
export async function addSampleStore(
  database: { change: RunChange; secrets: SecretBox },
  owner: { uid: string; name: string; email: string },
  settings: PlainRecord = {},
  files?: FilePlaces,
): Promise<void> {
  const { uid, name, email } = owner;
  const createdAt = new Date().toISOString();
  const stamp = { storeId: SAMPLE_STORE_ID, createdAt };
  const goods = createSampleProducts(shopGoods, stamp);
  const { products, keepPhotos } = files ? await sendPhotos(goods, files) : { products: goods };
  const pinHash = await hashSamplePin();
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath(uid));
    const isDeleted = isStoreDeleted(draft, { ownerUid: uid, storeId: SAMPLE_STORE_ID });
    if (isDeleted || account.get("users", uid)) return;
    account.set("users", uid, { uid, role: "master", storeId: SAMPLE_STORE_ID, name, email, createdAt });
    account.set("stores", SAMPLE_STORE_ID, {
      id: SAMPLE_STORE_ID,
      name: "La Esquina",
      publicSlug: SAMPLE_STORE_ID,
      address: "Calle 45 # 13-20, Bogotá",
      primaryColor: "#0f766e",
      countryCode: "CO",
      countryName: "Colombia",
      currencyCode: "COP",
      currencySymbol: "$",
      envios99Enabled: true,
      ...sampleWarehouse,
      // Offers the connection that takes the key from the carriers' portal.
      shippingFeatureFlags: { shippingEnvia: true },
      catalogCategories: createSampleCategories(shopGoods, createdAt),
      createdAt,
      ...settings,
    });
    for (const product of products) account.set("inventory", product.id, { ...product });
    keepPhotos?.(draft, owner);
    for (const customer of createSampleCustomers(stamp)) account.set("customers", customer.id, { ...customer });
    const root = new PlainDocuments(draft, "");
    const shop = { root, account, ownerUid: uid, storeId: SAMPLE_STORE_ID };
    addSampleOrders({ ...shop, now: createdAt });
    addSamplePayments(draft, database.secrets, shop);
    const common = { ...stamp, credentialUpdatedAt: createdAt };
    const permissions = permissionCatalog.map(({ id }) => id);
    account.set("profiles", "owner", { ...common, name, role: "master", isOwner: true, permissions });
    account.set("profiles", "cashier", {
      ...common,
      name: "Caja 1",
      role: "sales",
      permissions: ["orders", "customers_edit"],
      securityMode: "pin4",
      pinHash,
    });
  });
}
