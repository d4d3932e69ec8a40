/*
 * Takes one store through the connector functions over real callable requests, on a backend that
 * listens on whatever port is free. The steps build on each other: an unconnected account is
 * refused first, then a key connects it, and only then can the parcel be followed, labelled and
 * cancelled. Moving a step changes what the later ones find, because the connection and the state
 * of the parcel stay in the store between calls.
 */
import { httpsCallable } from "firebase/functions";
import { expect, onTestFinished, test } from "vitest";
import type { PlainRecord } from "../firestore/values";
import { sampleApiKey } from "../shipping/played/sampleAccounts";
import { startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { letDeviceIn } from "../testing/letDeviceIn";
import { withStore } from "../testing/storeData";

const cashier = { id: "cashier", role: "sales", permissions: ["orders"] };

test("a connector is opened by its key, and its parcels are followed, labelled and cancelled", async () => {
  const backend = await startBackend({ port: 0 });
  onTestFinished(backend.close);
  const owner = await connectClient(backend, { email: "connectors@quorvi.test" });
  const counter = await connectClient(backend, { email: "connectors-counter@quorvi.test" });
  await withStore(backend, owner.uid, (store) => {
    store.set("stores", "s1", { name: "Café Alma", shippingFeatureFlags: { shippingEnvia: true } });
    // The order starts as "purchased", a status that none of the answers below expects, so
    // "label_ready" must come from asking the connector.
    const shipping = { providerId: "envia", shipmentId: "e-77", status: "purchased" };
    store.set("orders", "o1", { storeId: "s1", orderNumber: "QV-7", customerName: "Eva Ruiz", shipping });
  });
  await letDeviceIn(backend, { ownerUid: owner.uid, deviceUid: counter.uid, storeId: "s1", profile: cashier });
  // Sends a request that fits the seeded order. Fields in `request` replace the defaults, and the
  // owner asks unless another device is named.
  const ask = <Answer = PlainRecord>(name: string, request: PlainRecord = {}, device = owner) =>
    httpsCallable<PlainRecord, Answer>(
      device.functions,
      `shipping${name}`,
    )({
      ownerUid: owner.uid,
      storeId: "s1",
      providerId: "envia",
      orderId: "o1",
      shipmentId: "e-77",
      ...request,
    }).then(({ data }) => data);

  const { connectors } = await ask<{ connectors: PlainRecord[] }>("ListConnectors", { countryCode: "CO" });
  const operable = connectors.filter(({ operations }) => (operations as { connect: PlainRecord }).connect.enabled);
  expect(operable.map(({ id }) => id)).toEqual(["99envios", "envia"]);

  await expect(ask("Track")).rejects.toThrow("Conecta primero la cuenta");
  const credentials = { apiKey: sampleApiKey };
  // A key that the connector refuses ends the call before its second step, so nothing is stored as
  // connected.
  await expect(ask("ConnectProvider", { credentials: { apiKey: "otra" } })).rejects.toThrow("no reconoce esa API key");
  await expect(ask("ConnectProvider", { credentials }, counter)).rejects.toThrow("Tu perfil no tiene permiso");
  await ask("ConnectProvider", { credentials });
  expect(await ask("GetConnectionStatus")).toEqual({ connection: { connected: true, status: "connected" } });

  expect(await ask("Track")).toMatchObject({ shipping: { status: "label_ready" } });
  const { label } = await ask<{ label: { downloadUrl: string } }>("GetLabel");
  expect((await (await fetch(label.downloadUrl)).text()).slice(0, 5)).toBe("%PDF-");
  expect(await ask("CancelShipment")).toMatchObject({ shipping: { status: "canceled" } });
  // The connector is asked afresh here, so it has to know of the cancellation, too.
  expect(await ask("Track")).toMatchObject({ shipping: { status: "canceled" } });
  await expect(ask("CancelShipment")).rejects.toThrow("ya está en camino");
});
