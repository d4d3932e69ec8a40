import { httpsCallable } from "firebase/functions";
import { expect, onTestFinished, test, vi } from "vitest";
import { buildMarketplaceRows } from "../../src/finance/exports/sheets/marketplaceSheet";
import type { FinanceSale } from "../../src/finance/records/financeRecord";
import { confirmationPhrases } from "../../src/integrations/mercadoLibre/confirmationPhrases";
import { Database } from "../database";
import type { RunChange } from "../draft";
import { refuse } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { findConnection, saveConnection } from "../mercadoLibre/connections";
import { exchangeNews } from "../mercadoLibre/exchangeNews";
import { keepSeller } from "../mercadoLibre/knownSellers";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { playServices } from "../services/playServices";
import { startBackend } from "../startBackend";
import { callFrom } from "../testing/callFrom";
import { connectClient } from "../testing/connectClient";
import { withStore } from "../testing/storeData";
import { mercadoLibreFunctions } from "./mercadoLibre";

test("what a marketplace pays out is estimated first, and then known, which makes the sale", async () => {
  const backend = await startBackend({ port: 0 });
  onTestFinished(() => backend.close());
  const owner = await connectClient(backend, { email: "ana@quorvi.test" });
  const order = { storeId: "s1", orderNumber: "ML-1", total: 100_000, marketplace: { provider: "mercadolibre" } };
  await withStore(backend, owner.uid, (store) => {
    store.set("stores", "s1", { name: "Café Alma" });
    store.set("orders", "o1", order);
    store.set("orders", "own", { storeId: "s1" });
  });
  const refresh = async (orderId = "o1") => {
    const call = httpsCallable<PlainRecord, PlainRecord>(owner.functions, "mercadoLibreRefreshOrder");
    return (await call({ ownerUid: owner.uid, storeId: "s1", orderId })).data;
  };

  const estimate = await refresh();
  expect(estimate).toMatchObject({ ok: true, order: { id: "o1", marketplace: { sellerNetProceeds: 80_000 } } });
  expect(estimate).not.toHaveProperty("sale");
  const marketplace = { sellerNetProceeds: 78_500, netReceivableSource: "payment-net-received" };
  const { order: paid, sale } = await refresh();
  expect({ paid, sale }).toMatchObject({
    paid: { marketplace, saleId: "o1-sale" },
    sale: { id: "o1-sale", marketplace },
  });
  // The year's workbook says the same as the order's page.
  const rows = [estimate.order, sale].flatMap((each) => buildMarketplaceRows([each as FinanceSale]));
  expect(rows).toMatchObject([{ Neto_Por_Recibir: 80_000 }, { Neto_Por_Recibir: 78_500 }]);
  expect(await refresh()).not.toHaveProperty("sale");
  const kept = await withStore(backend, owner.uid, (store) => [store.get("orders", "o1"), store.list("sales").length]);
  expect(kept).toMatchObject([{ marketplace, saleId: "o1-sale" }, 1]);

  await expect(refresh("own")).rejects.toMatchObject({ code: "functions/not-found" });

  // What was sold in December is paid out in January, when the books have counted it.
  await withStore(backend, owner.uid, (store) => {
    store.update("stores", "s1", { financesClosedAt: "2027-01-02T15:00:00.000Z" });
    store.set("orders", "o2", { ...order, paymentStatus: "paid", createdAt: "2026-12-30T15:00:00.000Z" });
  });
  await refresh("o2");
  const late = await refresh("o2");
  expect(late).toMatchObject({ order: { marketplace } });
  expect(late).not.toHaveProperty("sale");
});

test("whoever has taken Quorvi's permission back at the marketplace hears of it and can leave the account", async () => {
  vi.spyOn(console, "warn").mockReturnValueOnce();
  const database = await Database.open();
  const account = { ownerUid: "ana", storeId: "s1", sellerId: "seller" };
  await database.change((draft) => {
    new PlainDocuments(draft, accountDataPath("ana")).set("stores", "s1", { name: "Café Alma" });
    keepSeller(draft, account, { nickname: "", warehouses: [] });
    saveConnection(draft, { ...account, warehouseId: "", lastSyncAt: "", syncPaused: false });
  });
  const forgetPermission = vi.fn(async () => {});
  const listPurchases = async () => {
    throw refuse("Mercado Libre ya no reconoce el permiso de Quorvi.");
  };
  const change: RunChange = (decide) => database.change(decide);
  const marketplace = { ...playServices({ change }).marketplace, listPurchases, forgetPermission };
  const caller = { uid: "ana", provider: "google.com" } as const;
  const request = { ownerUid: "ana", storeId: "s1", confirmation: confirmationPhrases.disconnect };
  const asked = { database, functions: mercadoLibreFunctions, caller, services: { marketplace } };
  await expect(exchangeNews({ change, marketplace }, account)).rejects.toThrow("ya no reconoce");
  const status = await callFrom("", asked, "mercadoLibreGetStatus", request);
  expect(status.issues).toContainEqual(expect.objectContaining({ id: "unreachable" }));
  await callFrom("", asked, "mercadoLibreDisconnect", request);
  expect(forgetPermission).toHaveBeenCalledWith(expect.objectContaining(account));
  expect(findConnection(database, account)).toBeUndefined();
});
