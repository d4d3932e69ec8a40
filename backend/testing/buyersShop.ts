/*
 * Sets up a complete store in a running backend for one test, then hands back ways to act as its
 * owner and as its buyers. The store, its products, catalog and form are written straight to the
 * database in one change. The payment settings go through the backend's functions as the signed-in
 * owner, so they come after the records they refer to.
 */
import { httpsCallable } from "firebase/functions";
import { onTestFinished } from "vitest";
import { localFunctionsPath } from "../../src/core/settings/localProject";
import type { PlainRecord } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { connectStore } from "../shipping/carrierAccounts";
import { sampleAccount } from "../shipping/played/sampleAccounts";
import type { Backend } from "../startBackend";
import { connectClient } from "./connectClient";

export const bankAccount = {
  transferMethod: "account",
  bank: "Banco Andino",
  accountType: "savings",
  number: "912-345678-01",
  holderName: "Ana Torres",
  holderDocumentType: "CC",
  holderDocument: "52.990.143",
  enabled: true,
};
const wompi = {
  provider: "wompi",
  environment: "sandbox",
  credentials: { publicKey: "pub_test_4f2a", privateKey: "prv_1", integritySecret: "int_1", eventSecret: "evt_1" },
};

const listRecords = (place: PlainDocuments, collection: string) => place.list(collection).map(([, record]) => record);
const readAmount = (product: PlainRecord | undefined) => product?.stock;

export type BuyersShop = Awaited<ReturnType<typeof openBuyersShop>>;

/**
 * Opens a store in Bogotá with these products, whose catalog takes orders in every way. Also returns functions that
 * send its buyers' plain requests.
 */
export async function openBuyersShop(
  backend: Backend,
  { email, store = {}, products }: { email: string; store?: PlainRecord; products: Record<string, PlainRecord> },
) {
  const owner = await connectClient(backend, { email });
  // Vitest accepts this only while a test runs, so the shop can't be opened in `beforeAll`.
  onTestFinished(owner.close);
  const place = { ownerUid: owner.uid, storeId: "s1" };
  // The owner's uid keeps the catalogs of several shops in one backend apart, though each store
  // has the id `s1`.
  const catalogId = `alma-${owner.uid}_s1`;
  const change = <Result>(decide: (account: PlainDocuments, root: PlainDocuments) => Result) =>
    backend.database.change((draft) =>
      decide(new PlainDocuments(draft, accountDataPath(owner.uid)), new PlainDocuments(draft, "")),
    );
  await backend.database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath(owner.uid));
    const root = new PlainDocuments(draft, "");
    const origin = { shippingOriginCity: "BOGOTA D.C.", shippingOriginCode: "11001000" };
    // The test's own fields come last and win: `{ countryCode: "MX" }` replaces the country and
    // keeps the name and origin.
    account.set("stores", "s1", { name: "Café Alma", countryCode: "CO", ...origin, ...store });
    for (const [id, product] of Object.entries(products)) account.set("inventory", id, { storeId: "s1", ...product });
    root.set("public_catalogs", catalogId, place);
    root.set("public_customer_forms", `form-${owner.uid}`, { ...place, name: "Eva Ruiz", phone: "3001234567" });
    connectStore(draft, account, place, { email: sampleAccount.email, sealedAccess: "" });
  });
  const callAsStore = (name: string, request: object) =>
    httpsCallable<object, PlainRecord>(owner.functions, name)({ ...place, ...request }).then(({ data }) => data);
  // Sends all three switches each time, so `{ transferEnabled: false }` turns off transfers and
  // turns the other two on again.
  const saveSettings = (settings: object = {}) =>
    callAsStore("catalogPaymentSaveSettings", {
      settings: { checkoutEnabled: true, transferEnabled: true, shipping99Enabled: true, ...settings },
    });
  await saveSettings();
  await callAsStore("catalogPaymentSaveBankAccount", { account: bankAccount });
  await callAsStore("catalogPaymentConnect", wompi);
  // The connection is switched on by its id, which is read back from the list after connecting.
  const { connections } = await callAsStore("catalogPaymentGetConnections", {});
  const [connection] = connections as { id: string }[];
  await callAsStore("catalogPaymentSetEnabled", { connectionId: connection?.id, enabled: true });

  // Calls a function as a buyer who isn't signed in: no token is sent, and the request is wrapped
  // in `data` as the callable protocol wants. A `catalogId` in the request replaces the shop's
  // own.
  const ask = async <Answer = PlainRecord>(name: string, request: object): Promise<Answer> => {
    const answer = await fetch(`${backend.url}${localFunctionsPath}/${name}`, {
      method: "POST",
      body: JSON.stringify({ data: { catalogId, ...request } }),
    });
    const { result, error } = await answer.json();
    // The error's `code` comes from its details, not from the protocol's status, and is undefined
    // when there are no details.
    if (error) throw Object.assign(new Error(error.message), { code: error.details?.code, details: error.details });
    return result;
  };
  const readStock = (id: string) => change((account) => readAmount(account.get("inventory", id)));
  // Orders sent from catalogs lie in one collection for all owners, so they are filtered by owner.
  // Those of the store lie in the owner's account.
  const listOrders = () =>
    change((account, root) => ({
      sent: listRecords(root, "public_catalog_orders").filter(({ ownerUid }) => ownerUid === owner.uid),
      ofStore: listRecords(account, "orders"),
    }));
  return {
    owner,
    place,
    catalogId,
    formId: `form-${owner.uid}`,
    change,
    ask,
    callAsStore,
    saveSettings,
    readStock,
    listOrders,
  };
}
