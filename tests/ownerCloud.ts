import { encodeFields, type Fields, type PlainRecord } from "../backend/firestore/values";
import { accountDataPath } from "../backend/plainDocuments";
import { sampleAccount } from "../backend/shipping/played/sampleAccounts";
import { readAttempt, sendMarketplaceForm } from "../backend/testing/marketplaceForm";
import { decodeFields } from "../src/core/backend/documentValues";
import { buildPublicCatalogId } from "../src/core/rules/codes";
import { callCloud, callFunction, openSession } from "./cloudSession";
import type { Person } from "./signIn";

/** Direct access to an owner's data in the cloud, independent of what their devices show. */
export interface OwnerCloud {
  list(collection: string): Promise<PlainRecord[]>;
  /** Changes or creates a record, as another device of the owner would. `paths` lists the nested fields to write. */
  write(collection: string, id: string, fields: PlainRecord, paths?: string[]): Promise<void>;
  /** Approves all requests of the staff, as an administrator does on another device. */
  approveRequests(): Promise<void>;
  /** Adds units to the stock, as another till would. */
  receiveStock(productName: string, units: number): Promise<void>;
  /** Connects the sample store to carriers, so that it can request prices and guides. */
  connectCarriers(): Promise<void>;
  /** Connects the sample store to its account on the marketplace. */
  sellOnMarketplace(): Promise<void>;
  /**
   * Makes the sample store's catalog accept orders, as after its first publication. Returns the function with which a
   * buyer's page calls the cloud.
   */
  openCatalog(): Promise<BuyerCall>;
  /** Makes the catalog send its orders by these carriers, including those that are paid on delivery. */
  sendCatalogOrders(): Promise<void>;
}

export type BuyerCall = <Answer = PlainRecord>(functionName: string, request: object) => Promise<Answer>;

const DATABASE = "projects/quorvi-local/databases/(default)";

export async function openOwnerCloud(owner: Person): Promise<OwnerCloud> {
  const { idToken, localId } = await openSession(owner);

  async function list(collection: string): Promise<PlainRecord[]> {
    const place = `${DATABASE}/documents/${accountDataPath(localId).slice(0, -1)}`;
    const structuredQuery = { from: [{ collectionId: collection }] };
    const rows = await callCloud<{ document?: { fields: Fields } }[]>(
      `v1/${place}:runQuery`,
      { structuredQuery },
      idToken,
    );
    return rows.flatMap(({ document }) => (document ? [decodeFields(document.fields)] : []));
  }

  const write = (collection: string, id: string, fields: PlainRecord, paths?: string[]) =>
    writeAt(`${accountDataPath(localId)}${collection}/${id}`, fields, paths);

  async function writeAt(path: string, fields: PlainRecord, fieldPaths = Object.keys(fields)): Promise<void> {
    const name = `${DATABASE}/documents/${path}`;
    const writes = [{ update: { name, fields: encodeFields(fields) }, updateMask: { fieldPaths } }];
    await callCloud(`v1/${DATABASE}/documents:commit`, { writes }, idToken);
  }

  const callAsOwner = <Answer = unknown>(name: string, data: PlainRecord) =>
    callFunction<Answer>(name, { ownerUid: localId, ...data }, idToken);

  return {
    list,
    write,
    async connectCarriers() {
      const { email, password } = sampleAccount;
      await callAsOwner("shippingConnectAccount99Envios", { storeId: "la-esquina", email, password });
    },
    async sellOnMarketplace() {
      const { authorizationUrl } = await callAsOwner<{ authorizationUrl: string }>("mercadoLibreStartConnection", {
        storeId: "la-esquina",
      });
      const returnAddress = await sendMarketplaceForm(authorizationUrl, { answer: "yes", seller: "shop" });
      await callAsOwner("mercadoLibreFinishConnection", readAttempt(returnAddress));
    },
    async openCatalog() {
      const storeId = "la-esquina";
      const catalogId = buildPublicCatalogId(localId, storeId, "La Esquina");
      await write("stores", storeId, { catalogEnabled: true });
      await writeAt(`public_catalogs/${catalogId}`, {
        id: catalogId,
        ownerUid: localId,
        storeId,
        catalogEnabled: true,
      });
      return (functionName, request) => callFunction(functionName, { catalogId, ...request });
    },
    async sendCatalogOrders() {
      const settings = { checkoutEnabled: true, transferEnabled: true, shipping99Enabled: true };
      await callAsOwner("catalogPaymentSaveSettings", { storeId: "la-esquina", settings });
    },
    async approveRequests() {
      const updatedAt = new Date().toISOString();
      const [requests, discounts] = await Promise.all([list("authorization_logs"), list("discount_requests")]);
      for (const { id, storeId, status, requestedDiscount } of [...requests, ...discounts]) {
        if (status !== "pending") continue;
        const answer = { status: "approved", updatedAt };
        if (requestedDiscount === undefined) await write("authorization_logs", String(id), answer);
        else await write("discount_requests", String(id), { ...answer, approvedDiscount: requestedDiscount });
        const news = { localSync: { modules: { authorizations: { version: crypto.randomUUID(), updatedAt } } } };
        await write("stores", String(storeId), news, ["localSync.modules.authorizations"]);
      }
    },
    async receiveStock(productName, units) {
      const product = (await list("inventory")).find((row) => row.name === productName);
      const inventoryDeltas = [{ productId: product?.id, stockDelta: units }];
      await callAsOwner("inventoryCommitMutation", {
        idempotencyKey: crypto.randomUUID(),
        writes: [],
        inventoryDeltas,
      });
    },
  };
}
