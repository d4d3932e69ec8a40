/*
 * Exercises the 99Envios functions as a signed-in client would, against one backend that the tests
 * share. `openShop` gives each test an owner of its own, with store `s1`, order `o1` and sale
 * `v1`. The usual path is quote, snapshot on the order, pre-shipment request, guide; `saveQuote`
 * does the first steps and returns a function that asks for the guide. Tests then change the
 * documents directly, as another device would, or choose how the carriers answer. The shops
 * connect the same sample account, so the parcels at the carriers are shared between tests.
 */
import { httpsCallable } from "firebase/functions";
import { PDFDocument } from "pdf-lib";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { toFields } from "../../src/core/rules/cloudValues";
import { buildCashOnDeliveryWalletLedger } from "../../src/finance/wallets/cashOnDeliveryLedger";
import { hasEnvios99GuideCreated, isEnvios99GuideAlreadyPrinted } from "../../src/sales/parcel/envios99Guide";
import { buildEnvios99PreShipmentRequest } from "../../src/shipping/guides/preShipmentRequest";
import { buildEnvios99QuoteForm } from "../../src/shipping/quotes/quoteForm";
import type { Envios99QuoteResult } from "../../src/shipping/quotes/quoteOptions";
import { buildEnvios99QuoteRequest } from "../../src/shipping/quotes/quoteRequest";
import { buildEnvios99QuoteSnapshot } from "../../src/shipping/quotes/quoteSnapshot";
import type { PlainRecord } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { GUIDE_REQUEST_TABLE, GuideDesk } from "../shipping/guideRequests";
import { sampleAccount } from "../shipping/played/sampleAccounts";
import { findShipment, listShipments, saveShipment } from "../shipping/played/shipments";
import { type Backend, startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { withStore } from "../testing/storeData";
import { switchesOf } from "../testing/switches";

let backend: Backend;
// Port 0 lets the system pick a free port, so a run doesn't collide with a backend that is already
// up.
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

const shippingOrigin = {
  city: "BOGOTA D.C.",
  department: "BOGOTA D.C.",
  code: "11001000",
  address: "Calle 45 # 13-20",
};
/**
 * Used twice: as the copy inside the order and, with a corrected address, as the customer record
 * `eva`. The city code has to come out unchanged on the parcel.
 */
const customerSnapshot = {
  name: "Eva Ruiz",
  phone: "3091234567",
  document: "52418830",
  address: "Calle 10 # 4-32",
  city: "MEDELLIN",
  department: "ANTIOQUIA",
  cityCode: "05001000",
};
/**
 * Cash on delivery with free shipping: one item of 95,000 makes the total 95,000, and the parcel
 * must later declare that value and be collected. `saleId` names the sale that `openShop` writes,
 * where the guide has to appear as well.
 */
const order = {
  id: "o1",
  storeId: "s1",
  orderNumber: "QV-7",
  sourceType: "order",
  status: "pending_shipping",
  saleId: "v1",
  paymentMethod: "Contra entrega",
  total: 95_000,
  subtotal: 95_000,
  shipping: { amount: 0 },
  shippingOrigin,
  items: [{ name: "Jabón", price: 95_000, quantity: 1 }],
  customerName: "Eva Ruiz",
  customerSnapshot,
};
/**
 * Quotes and pre-shipment requests are both built from this form, so that they describe the same
 * parcel. The backend compares the two and refuses a request that differs.
 */
const form = buildEnvios99QuoteForm(order, shippingOrigin);

interface GuideAnswer {
  /**
   * Empty as long as there is no guide, for example while it is queued or unconfirmed.
   */
  guideNumber: string;
  shipping: PlainRecord;
}

/** Opens a store with one order. It is connected to the carriers, unless a test says otherwise. */
async function openShop(name: string, { isConnected = true } = {}) {
  const owner = await connectClient(backend, { email: `${name}@quorvi.test` });
  // Registered at once, so the client is closed even when a later step or the test fails. It also
  // means that `openShop` has to be called from within a running test.
  onTestFinished(owner.close);
  // The request is spread last, so a test can replace the defaults, as with `orderId: "o2"`.
  const call = <Answer>(functionName: string, request: PlainRecord = {}) =>
    httpsCallable<PlainRecord, Answer>(
      owner.functions,
      functionName,
    )({
      ownerUid: owner.uid,
      storeId: "s1",
      orderId: "o1",
      ...request,
    }).then(({ data }) => data);
  // These records come before the connection, because connecting opens store `s1`.
  await withStore(backend, owner.uid, (store) => {
    store.set("stores", "s1", { name: "Café Alma" });
    store.set("orders", "o1", order);
    store.set("sales", "v1", { storeId: "s1", total: 95_000, shipping: { amount: 0 } });
  });
  if (isConnected) await call("shippingConnectAccount99Envios", sampleAccount);
  // Kept apart from the changes, which are laid over a copy: a test that alters the weight leaves
  // the next quote as it was.
  const quoteInput = buildEnvios99QuoteRequest(order, form);
  const quote = (changes: PlainRecord = {}) =>
    call<Envios99QuoteResult>("shippingQuote99Envios", { quoteRequest: { ...quoteInput, ...changes } });
  return {
    uid: owner.uid,
    call,
    quote,
    use: <Result>(work: (store: PlainDocuments) => Result) => withStore(backend, owner.uid, work),
    read: (collection: string, id: string) => withStore(backend, owner.uid, (store) => store.get(collection, id)),
    // The changes reach the stored snapshot alone. The pre-shipment request is built from the
    // unchanged one, so a test can make the order's copy differ from what the device sends. The
    // returned function can be called repeatedly, like a device that tries again, and its argument
    // can replace the pre-shipment request too.
    async saveQuote(changes: PlainRecord = {}) {
      const snapshot = buildEnvios99QuoteSnapshot({ order, quoteInput, quoteResult: await quote() });
      const envios99 = { ...snapshot, ...changes };
      await withStore(backend, owner.uid, (store) => store.update("orders", "o1", { "shipping.envios99": envios99 }));
      const preShipmentRequest = buildEnvios99PreShipmentRequest(order, form, snapshot);
      return (request: PlainRecord = {}) =>
        call<GuideAnswer>("shippingCreatePreShipment99Envios", { preShipmentRequest, ...request });
    },
    // The outcome is tied to this owner's uid and holds for the next call of that function, so it
    // has to be chosen right before the call it is meant for.
    choose: (functionName: string, outcome: string) =>
      switchesOf(backend).chooseOutcome({ functionName, outcome, uid: owner.uid }),
  };
}

const PRE_SHIPMENT = "shippingCreatePreShipment99Envios";

test("a store is connected with a known account, whose password stays with the carriers", async () => {
  const { call, quote, read } = await openShop("connect", { isConnected: false });
  // Without a connection the quote fails with the provider's name and a 401 in the details, which
  // a client can tell apart without reading the message.
  await expect(quote()).rejects.toMatchObject({ details: { provider: "99envios", status: 401 } });
  const guess = call("shippingConnectAccount99Envios", { ...sampleAccount, password: "otra" });
  await expect(guess).rejects.toThrow("El correo o la contraseña de 99Envios no son correctos.");

  expect(await call("shippingConnectAccount99Envios", sampleAccount)).toMatchObject({
    emailMasked: "t••••a@envios.example",
  });
  const store = await read("stores", "s1");
  expect(store?.shipping99Connection).toMatchObject({ connected: true, status: "connected" });
  // Searching the whole record as text finds the password in a nested field as well, under
  // whatever name.
  expect(JSON.stringify(store)).not.toContain(sampleAccount.password);
  await call("shippingDisconnectAccount99Envios");
  await expect(quote()).rejects.toThrow("Conecta la cuenta");
});

test("prices grow with the value, the weight and the way, and a silent carrier is left out", async () => {
  const { quote, choose } = await openShop("quote");
  // A missing list of quotes counts as no prices.
  const priceAll = async (changes?: PlainRecord) =>
    (await quote(changes)).quotes?.map((option) => (option as { estimatedPrice: number }).estimatedPrice) ?? [];
  const usual = await priceAll();
  expect(usual).toHaveLength(5);
  // Each change is tried alone against the usual parcel, so a price that ignores one of the three
  // can't hide behind the others.
  const dearer = [{ valorDeclarado: 200_000 }, { peso: 8 }, { destino: { codigo: "91001000" } }];
  for (const changes of dearer) {
    const prices = await priceAll(changes);
    // Prices are compared by position, which relies on the carriers coming in the same order in
    // both quotes.
    expect(prices.every((price, index) => price > (usual[index] ?? 0))).toBe(true);
  }
  // Two of the five carriers stay silent, which leaves three; their silence must not make the
  // whole quote fail.
  await choose("shippingQuote99Envios", "without tcc envia");
  expect(await priceAll()).toHaveLength(3);
});

test("an order gets one guide, however often it is asked for", async () => {
  const { saveQuote, read, use } = await openShop("once");
  const request = await saveQuote();
  // Both requests are under way together, and one claims that there is no guide at the provider.
  // That claim must not lead to a second guide either.
  const answers = await Promise.all([request(), request({ confirmedNoGuideInProvider: true })]);
  answers.push(await request());
  // This request started after the other two had been answered, so it must have the number. The
  // others may have an empty one, which is dropped before counting: "", "7" and "7" leave one
  // distinct number.
  const first = answers.at(-1);
  // Requests that come while 99Envios is still making the guide learn that it is under way.
  expect(new Set(answers.flatMap(({ guideNumber }) => guideNumber || [])).size).toBe(1);
  const guide = { guideNumber: first?.guideNumber, realGuideCreated: true, dryRun: false };
  expect(first?.shipping).toMatchObject(guide);
  // The order and its sale both carry the number, directly under `shipping` and again under
  // `envios99`.
  for (const record of [await read("orders", "o1"), await read("sales", "v1")]) {
    expect(record).toMatchObject({ shipping: { guideNumber: first?.guideNumber, envios99: guide } });
  }

  // A device that was offline sends the order without its guide, and with another carrier's price.
  const otherQuote = { provider: "99envios", quoteId: "other", carrierName: "Otra", estimatedPrice: 1 };
  // This replaces the whole `shipping` field, so the guide is gone from the order. The next answer
  // has to restore it from what the backend keeps elsewhere.
  await use((store) => store.update("orders", "o1", { shipping: { amount: 0, envios99: otherQuote } }));
  // Carrier and price have to be those of the first answer, not "Otra" and 1 from the quote just
  // written.
  const { carrierName, estimatedPrice } = first?.shipping ?? {};
  expect((await request()).shipping).toMatchObject({ ...guide, carrierName, estimatedPrice });
});

/**
 * Lists by the sample account's email, which the shops share, so parcels of earlier tests are
 * included. Compare with an earlier list instead of expecting a fixed count.
 */
const listParcels = () => backend.database.change((draft) => listShipments(draft, sampleAccount.email));

test("a guide goes to the order's customer as they are now, and nobody has it sent elsewhere", async () => {
  const { saveQuote, read, use } = await openShop("cousin");
  const request = await saveQuote();
  // `saveQuote` hands out just a function, so the snapshot is read back from the order to rebuild
  // the request that it sends.
  const { shipping } = toFields(await read("orders", "o1"));
  const honest = buildEnvios99PreShipmentRequest(order, form, toFields(shipping).envios99);
  // Carries the complete recipient, because the spread over the honest request is shallow: a lone
  // changed field would drop the others.
  const sendTo = (recipient: PlainRecord) => ({ Destinatario: { ...honest.Destinatario, ...recipient } });
  const paid = await listParcels();
  // Each lie departs from the quote in one respect: the person and street, the city, the
  // collection of the money, the declared value (60,000 instead of 95,000), or the carrier.
  const lies = [
    sendTo({ nombre: "Primo", direccion: "Calle 99 # 1-1" }),
    sendTo({ idLocalidad: "76001000" }),
    { AplicaContrapago: false },
    { valorDeclarado: 60_000 },
    { transportadora: { pais: "colombia", nombre: "coordinadora" } },
  ];
  for (const lie of lies) {
    await expect(request({ preShipmentRequest: { ...honest, ...lie } })).rejects.toThrow("Revisa a dónde va el envío");
  }
  // Another device has corrected the customer, and this one hasn't heard of it.
  const address = "Carrera 70 # 1-20";
  // From here the customer record and the order's own copy disagree about the address, and
  // `customerId` links the two. The record must win.
  await use((store) => {
    store.set("customers", "eva", { ...customerSnapshot, address, storeId: "s1" });
    store.update("orders", "o1", { customerId: "eva" });
  });
  // The device still sends the old address. The reason in the details lets a client tell an
  // outdated request from a forged one.
  await expect(request()).rejects.toMatchObject({ details: { reason: "guide-request-outdated" } });
  // Neither the lies nor the outdated request may have left a parcel at the carriers.
  expect(await listParcels()).toEqual(paid);

  // The corrected address is accepted although the order's copy still has the old one. A remark
  // may be added freely, and it reaches the parcel.
  await request({ preShipmentRequest: { ...honest, ...sendTo({ direccion: address }), Observaciones: "Frágil" } });
  // The new parcel is expected at the front of the list.
  const [parcel] = await listParcels();
  const recipient = { name: "Eva Ruiz", address, cityCode: "05001000" };
  expect(parcel).toMatchObject({ recipient, observation: "Frágil", isCollected: true, declaredValue: 95_000 });
});

test("a carrier that Quorvi has never heard of is asked for the guide that it quoted", async () => {
  const { uid, quote, use } = await openShop("sixth");
  const names = { carrierName: "Veloz Express", transportadora: { pais: "colombia", nombre: "veloz" } };
  const { quotes = [], ...answer } = await quote();
  // Takes a real quote and changes just the carrier's names, so that price and other details stay
  // plausible.
  const quoteResult = { ...answer, quotes: [{ ...toFields(quotes[0]), ...names }] };
  const quoteInput = buildEnvios99QuoteRequest(order, form);
  const envios99 = buildEnvios99QuoteSnapshot({ order, quoteInput, quoteResult });
  await use((store) => store.update("orders", "o1", { "shipping.envios99": envios99 }));
  const preShipmentRequest = buildEnvios99PreShipmentRequest(order, form, envios99);
  // Calls `begin` directly, so the test ends at the request and parcel that it prepares and needs
  // no answer from a carrier named "veloz".
  const asked = await backend.database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath(uid));
    return new GuideDesk(draft, account, { ownerUid: uid, storeId: "s1" }, "o1").begin({ preShipmentRequest }, "");
  });
  expect(asked).toMatchObject({
    request: { transportadora: names.transportadora },
    parcel: { carrierKey: "veloz", carrierName: "Veloz Express" },
  });
});

test("a queued guide arrives by itself", async () => {
  const { saveQuote, choose, read } = await openShop("queue");
  const request = await saveQuote();
  await choose(PRE_SHIPMENT, "queued");
  expect((await request()).shipping).toMatchObject({ generationStatus: "queued", guideNumber: "" });
  // Asking again while the guide is queued joins the running attempt: the number stays 1.
  expect((await request()).shipping).toMatchObject({ generationStatus: "queued", generationAttempt: 1 });
  // Polls the order itself and calls no function, so the backend has to write the finished guide
  // without being asked.
  await expect
    .poll(() => read("orders", "o1"))
    .toMatchObject({
      shipping: { envios99: { generationStatus: "completed", guideNumber: expect.stringMatching(/^\d+$/) } },
    });
});

test("after an unconfirmed request only a person who looked there gets another", async () => {
  const { saveQuote, choose } = await openShop("unconfirmed");
  const request = await saveQuote();
  await choose(PRE_SHIPMENT, "unconfirmed");
  // The second request doesn't say that anybody looked, so it gets the same state back and starts
  // nothing: the attempt stays 1.
  for (const answer of [await request(), await request()]) {
    expect(answer.shipping).toMatchObject({ requiresProviderCheck: true, guideNumber: "", generationAttempt: 1 });
  }
  // Chosen again because the first choice is used up. It serves attempt 2, which leaves attempt 3
  // to succeed.
  await choose(PRE_SHIPMENT, "unconfirmed");
  // The statement is about attempt 1. The first device starts attempt 2 with it; when the second
  // arrives, attempt 1 is past, so its word no longer counts and the number stays 2.
  const hasLooked = { confirmedNoGuideInProvider: true, generationAttempt: 1 };
  // Two devices have checked that there is no guide, and both ask again.
  for (const answer of [await request(hasLooked), await request(hasLooked)]) {
    expect(answer.shipping).toMatchObject({ requiresProviderCheck: true, generationAttempt: 2 });
  }
  // Without an attempt number the statement applies to the current attempt, so this one starts
  // attempt 3.
  const { shipping } = await request({ confirmedNoGuideInProvider: true });
  expect(shipping).toMatchObject({ requiresProviderCheck: false, realGuideCreated: true, generationAttempt: 3 });
});

test("where the server stopped before 99Envios answered, a person looks whether there is a guide", async () => {
  const { uid, saveQuote, call } = await openShop("stopped");
  const request = await saveQuote();
  const key = `${uid}/s1/o1`;
  // Written straight into the table, this is the trace of a server that had asked and then
  // stopped: state `asked`, with neither a number nor a job.
  const asked = { state: "asked", attempt: 1, quote: {}, guideNumber: "", jobId: "" };
  const beginAt = (requestedAt: Date) =>
    backend.database.change((draft) =>
      draft.set(GUIDE_REQUEST_TABLE, key, { ...asked, requestedAt: requestedAt.toISOString() }),
    );
  // A request from just now may still be answered, so it counts as under way and isn't repeated.
  await beginAt(new Date());
  expect((await request()).shipping).toMatchObject({ generationStatus: "queued", generationAttempt: 1 });
  // Replaces the row under the same key with one that is three minutes old. After that long no
  // answer is expected, and a person has to check.
  await beginAt(new Date(Date.now() - 3 * 60_000));
  const { shipping } = await call<GuideAnswer>("shippingGetGuideStatus99Envios");
  expect(shipping).toMatchObject({ requiresProviderCheck: true, guideNumber: "" });
});

/** Cancels a guide as a person does in the carriers' portal. */
const cancelAtCarriers = (guideNumber: string) =>
  backend.database.change((draft) => {
    // A number that isn't found changes nothing. The store's order isn't touched either, so the
    // backend learns of the cancellation when it asks the carriers.
    const shipment = findShipment(draft, guideNumber);
    if (shipment) saveShipment(draft, { ...shipment, state: "canceled" });
  });

test("a guide that the carriers don't have makes room for another, and nobody's word is enough for that", async () => {
  const { saveQuote, call, use, read } = await openShop("reset");
  const request = await saveQuote();
  const { guideNumber } = await request();
  // Marks the first guide as printed. A reset has to clear this too, or the next guide would pass
  // for printed already.
  await use((store) => store.update("orders", "o1", { "shipping.envios99.guidePrintedAt": "2026-03-05" }));
  // The defaults form a correct claim about the first guide, so each call below spoils one part of
  // it.
  const reset = (changes: PlainRecord) =>
    call<{ order: PlainRecord; sale: PlainRecord }>("shippingResetMissingGuide99Envios", {
      guideNumber,
      generationAttempt: 1,
      confirmedNoGuideInProvider: true,
      ...changes,
    });
  await expect(reset({ confirmedNoGuideInProvider: false })).rejects.toThrow("Confirma primero");
  await expect(reset({ guideNumber: "1" })).rejects.toThrow("El pedido cambió.");
  // Keeps the order as it is with its first guide, for the offline device further down.
  const older = await read("orders", "o1");
  // The claim is complete and names the right guide, but the carriers still have it: their answer
  // outweighs the person's.
  await expect(reset({})).rejects.toThrow(`99Envios sí tiene la guía ${guideNumber}.`);
  expect((await request()).guideNumber).toBe(guideNumber);
  await cancelAtCarriers(guideNumber);
  const { order: freed, sale } = await reset({});
  // Order and sale must be freed together; otherwise one of them would go on showing the canceled
  // guide.
  expect([freed, sale].map((record) => hasEnvios99GuideCreated(record))).toEqual([false, false]);
  expect(isEnvios99GuideAlreadyPrinted(freed, [])).toBe(false);
  // The new guide counts as attempt 2, which makes claims about attempt 1 recognisably old.
  const second = await request();
  expect(second.shipping).toMatchObject({ realGuideCreated: true, generationAttempt: 2 });
  expect(second.guideNumber).not.toBe(guideNumber);

  // A device that was offline brings the first guide back. The person there can't find that guide either, and asks for
  // a reset.
  await use((store) => store.update("orders", "o1", { shipping: older?.shipping }));
  // The order names the first guide again, and so does the claim, yet the backend knows that the
  // second is current. It refuses the reset, and the order has the second guide back afterwards.
  await expect(reset({})).rejects.toThrow("El pedido cambió.");
  expect(await read("orders", "o1")).toMatchObject({ shipping: { guideNumber: second.guideNumber } });
  expect((await request()).guideNumber).toBe(second.guideNumber);
});

test("for an order of a closed year the guide that it has is deducted once, however many were asked for", async () => {
  const { saveQuote, call, use } = await openShop("late");
  const request = await saveQuote();
  // The order dates from the day before the store's finances were closed, which puts it in the
  // closed period.
  await use((store) => {
    store.update("orders", "o1", { createdAt: "2026-01-02", collectedByCarrier: true });
    store.update("stores", "s1", { financesClosedAt: "2026-01-03" });
  });
  const readBalance = () =>
    use((store) => {
      // The ledger gets no orders, so the balance comes from the finance records alone. A
      // deduction has to be written there to be seen.
      const finances = store.find("finances", { storeId: "s1" }).map(([id, record]) => ({ ...record, id }));
      return buildCashOnDeliveryWalletLedger({ orders: [], finances }).balance;
    });
  const { guideNumber, shipping } = await request();
  const price = Number(shipping.estimatedPrice);
  // With a price of zero the balance couldn't tell one deduction from none or from several.
  expect(price).toBeGreaterThan(0);
  await request();
  // A device that was offline sends the order without its guide.
  await use((store) => store.update("orders", "o1", { shipping: { amount: 0 } }));
  await request();
  // Three requests were made, one of them after the order had lost its guide. For a price of 9,000
  // the balance must be -9,000, not -18,000 or -27,000.
  expect(await readBalance()).toBe(-price);

  await cancelAtCarriers(guideNumber);
  const wish = { guideNumber, generationAttempt: 1, confirmedNoGuideInProvider: true };
  await call("shippingResetMissingGuide99Envios", wish);
  // The reset takes the deduction back, since the canceled guide costs nothing. The next guide is
  // then deducted once, which gives the same negative balance again.
  expect(await readBalance()).toBe(0);
  await request();
  expect(await readBalance()).toBe(-price);
});

test("a parcel that was sent from elsewhere takes no second guide, and can come back to the carriers", async () => {
  const { saveQuote, call, use } = await openShop("elsewhere");
  const request = await saveQuote();
  const marks = { manualExternalGuide: true, cancelManualRequired: true, status: "manual_external" };
  // Sets the marks one by one by their paths, which leaves the quote beside them in place for the
  // later guide.
  await use((store) => {
    for (const [name, mark] of Object.entries(marks)) {
      store.update("orders", "o1", { [`shipping.envios99.${name}`]: mark });
    }
  });
  // The request is answered with the marks and an empty number instead of an error, and no guide
  // is made.
  expect((await request()).shipping).toMatchObject({ ...marks, guideNumber: "" });
  // The empty number matches an order that has no guide. The reset lifts the marks, after which
  // the unchanged request succeeds.
  await call("shippingResetMissingGuide99Envios", { guideNumber: "", confirmedNoGuideInProvider: true });
  expect((await request()).shipping).toMatchObject({ manualExternalGuide: false, realGuideCreated: true });
});

test("nobody reaches a stranger's parcel by writing its guide's number on an order", async () => {
  // Both shops use the same carrier account, so the account alone can't keep their parcels apart.
  const [mine, theirs] = [await openShop("curious"), await openShop("stranger")];
  await (await mine.saveQuote())();
  const { guideNumber } = await (await theirs.saveQuote())();
  // Writes the number in both places where an order keeps it, so neither can lead to the
  // stranger's parcel.
  const write = (number: string) =>
    mine.use((store) =>
      store.update("orders", "o1", { "shipping.guideNumber": number, "shipping.envios99.guideNumber": number }),
    );
  await write(guideNumber);
  const label = await mine.call<GuideAnswer>("shippingGetGuidePdf99Envios");
  expect(label.guideNumber).not.toBe(guideNumber);
  // The first order has a guide of its own to fall back on. This one has nothing but the copied
  // number, so label and status must both be refused.
  await mine.use((store) => store.set("orders", "o2", { ...order, id: "o2", shipping: { guideNumber } }));
  for (const name of ["shippingGetGuidePdf99Envios", "shippingRefreshStatus99Envios"]) {
    await expect(mine.call(name, { orderId: "o2" })).rejects.toThrow("99Envios no tiene una guía de este pedido.");
  }
});

test("a label is a real file, by itself and at its address, until that expires", async () => {
  const { saveQuote, call, choose } = await openShop("label");
  const request = await saveQuote();
  await request();
  const readLabel = () =>
    call<{ pdfBase64?: string; label: { downloadUrl: string } }>("shippingGetGuidePdf99Envios", { tipoPdf: 2 });
  const { pdfBase64 = "", label } = await readLabel();
  const downloaded = await fetch(label.downloadUrl);
  // The file in the answer and the one at the address go through the same checks.
  const files = [Buffer.from(pdfBase64, "base64"), Buffer.from(await downloaded.arrayBuffer())];
  for (const file of files) {
    // Loading fails unless the bytes are a PDF. Sizes are in points, 72 to the inch, so 283 by 425
    // is about 100 by 150 mm.
    const [page] = (await PDFDocument.load(file)).getPages();
    expect([page?.getSize(), file.length < 10_000]).toEqual([{ width: 283, height: 425 }, true]);
  }
  await choose("shippingGetGuidePdf99Envios", "web-page");
  const expired = await readLabel();
  // Here the answer has no file, and its address gives a web page. A client therefore can't take
  // whatever it downloads for a PDF.
  expect(expired.pdfBase64).toBeUndefined();
  expect(await (await fetch(expired.label.downloadUrl)).text()).toContain("Este enlace venció");
});

test("the carrier refuses what it can't bring", async () => {
  const { saveQuote, choose, read } = await openShop("refused");
  // The old date is on the order's snapshot, while the request was built from a fresh one. The
  // refusal shows that the stored date decides.
  const expired = await saveQuote({ createdAt: "2026-01-05T10:00:00.000Z" });
  await expect(expired()).rejects.toThrow("La cotización venció.");
  // A fresh quote replaces the expired one, so the next refusal comes from the carrier.
  const request = await saveQuote();
  await choose(PRE_SHIPMENT, "refused");
  await expect(request()).rejects.toMatchObject({ details: { provider: "99envios", providerStatus: 422 } });
  // After the refusal the order still stands at its quote, with no trace of a guide under way.
  expect(await read("orders", "o1")).toMatchObject({ shipping: { envios99: { status: "quoted" } } });
});
