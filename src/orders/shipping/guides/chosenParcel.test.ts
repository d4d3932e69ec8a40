/*
 * Follows an order from its quote to the parcel the carrier ends up with, against a played backend
 * and cloud. openOrders stores an order and its customer, chooseOffer fills the panel and picks an
 * offer, and a guide is then asked for from the panel or from the order's card. The tests compare
 * the played carrier's parcels with what was chosen, and change customer or payment at different
 * moments in between. They share one backend, so parcels pile up from test to test and each test
 * looks at the newest ones or compares with a list taken earlier.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { sampleAccount } from "../../../../backend/shipping/played/sampleAccounts";
import { listShipments } from "../../../../backend/shipping/played/shipments";
import { switchesOf } from "../../../../backend/testing/switches";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { openTestShop } from "../../../local-first/testing/openTestShop";
import type { Envios99QuoteForm } from "../../../shipping/quotes/quoteForm";
import type { ShippingDesk } from "../shippingDesk";
import { quoteOrder, shippingOrigin } from "../testing/quotedOrder";
import { openTestDesk } from "../testing/shippingDesk";

const { backend, cloud, session } = await openTestShop();
/**
 * Imported dynamically because static imports would be evaluated before openTestShop has run.
 */
const { shippingCenterClient } = await import("../../../core/backend/backendClients");
const { confirmGuideRequest, prepareGuideFromPanel, requestGuideForOrder } = await import("./guideRequests");
const { readGuideRecipient } = await import("./guideDestination");
const { retryGuideRequest } = await import("./retryGuideRequest");
const { runAutoGuideRequest } = await import("./autoGuideRequest");
const { generateMissingGuides } = await import("../printing/generateMissingGuides");
const { includeShippingInCollection, quoteOrderShipping, saveOrderShippingQuote, selectOrderShippingQuote } =
  await import("../quotes/orderQuote");
const { changeOrderShippingField, clearOrderShippingQuote, openOrderShippingPanel } = await import(
  "../quotes/shippingPanelState"
);

const settings = { activeStoreId: "s1", shippingOwnerUid: session.ownerUid, shippingOrigin };
await cloud((store) => store.set("stores", "s1", { name: "Café Alma" }));
// Connects the played account to the store; listParcels reads the parcels of this same account by
// its email.
await shippingCenterClient.connectAccount({ storeId: "s1", ownerUid: session.ownerUid, ...sampleAccount });

const eva = {
  id: "eva",
  storeId: "s1",
  name: "Eva Ruiz",
  phone: "3091234567",
  document: "52418830",
  address: "Calle 10 # 4-32",
  city: "MEDELLIN",
  department: "ANTIOQUIA",
  cityCode: "05001000",
};
const inCali = { address: "Calle 5 # 38-1", city: "CALI", department: "VALLE DEL CAUCA", cityCode: "76001000" };
/**
 * Names a city but no street, so the address is still expected to come from the customer.
 */
const toPasto = { destinoNombre: "PASTO", destinoDepartamento: "NARIÑO", destinoCodigo: "52001000" };
const corrected = { ...eva, address: "Carrera 70 # 1-20" };

/** Opens the page of orders with an order of Eva's, who may have been corrected since. */
async function openOrders({ order: changes = {}, customer = eva }: { order?: Fields; customer?: typeof eva } = {}) {
  const order: StoreRow = { ...(await quoteOrder(settings)), ...changes };
  const { id, ...stored } = order;
  const keepCustomer = (changed: typeof eva) => cloud((store) => store.set("customers", "eva", changed));
  await cloud((store) => store.set("orders", id, stored));
  await keepCustomer(customer);
  // Changes what the page knows of the customer and leaves the cloud alone, while keepCustomer
  // does the reverse. Tests use the two apart to let page and cloud disagree. It may mention desk
  // before its declaration because it runs only after desk exists.
  const hearOf = (changed: Fields) =>
    desk.shell.setState(({ data }) => ({ data: { ...data, customers: [{ ...eva, ...changed }] } }));
  const { desk, notices } = openTestDesk({
    data: { orders: [order], customers: [customer] },
    settings,
    actions: {
      // Lets a refresh of customers bring the page whatever the cloud holds at that moment, as a
      // real reload would.
      async onRefreshRecords(collection) {
        if (collection === "customers") hearOf(toFields(await cloud((store) => store.get(collection, "eva"))));
      },
    },
  });
  return { desk, notices, order, keepCustomer, hearOf };
}

/**
 * Newest parcels come first; the tests below rely on that when they read index 0.
 */
const listParcels = () => backend.database.change((draft) => listShipments(draft, sampleAccount.email));

interface Choice {
  form?: Partial<Envios99QuoteForm>;
  /** The buyer also pays the shipping. */
  isIncluded?: boolean;
}

async function chooseOffer(desk: ShippingDesk, order: StoreRow, { form = {}, isIncluded = false }: Choice) {
  openOrderShippingPanel(desk, order);
  // A new destination starts from a cleared quote. Other choices, such as weight or payment at the
  // door, are changed in the panel as it opened.
  if (form.destinoNombre || form.destinoAddress) clearOrderShippingQuote(desk);
  for (const [field, value] of Object.entries(form)) {
    changeOrderShippingField(desk, field as keyof Envios99QuoteForm, value);
  }
  await quoteOrderShipping(desk);
  // Takes the first offer, since these tests are about what is sent and not about which carrier is
  // cheapest.
  const [offer] = desk.state.getState().panel?.result?.quotes ?? [];
  await (isIncluded ? includeShippingInCollection : selectOrderShippingQuote)(desk, String(toFields(offer).id));
}

/**
 * Paid beforehand, so it is taken off what the carrier collects: 95,000 less 30,000 leaves the
 * 65,000 expected below.
 */
const advance = { enabled: true, amount: 30_000 };
const madeToOrder = { status: "pending", customOrder: { enabled: true }, madeToOrderDownPayment: advance };
const transfer = { paymentMethod: "Transferencia", paymentStatus: "paid" };

// Each row names just the fields it cares about. A declared value of 30,000 is raised to the
// minimum of 60,000, while 300,000 stays. With an advance, the value falls to 65,000 if the
// carrier collects, but remains 95,000 if it collects nothing. When the buyer also pays the
// shipping, the value becomes 115,971, which is 20,971 above the plain 95,000.
test.each<{ what: string; order?: Fields; customer?: typeof eva; choice?: Choice; brings: Fields }>([
  { what: "nothing", brings: { isCollected: true, declaredValue: 95_000, recipient: { address: eva.address } } },
  { what: "nothing for what is paid", order: transfer, brings: { isCollected: false, declaredValue: 95_000 } },
  {
    what: "to collect what would be paid by transfer",
    order: transfer,
    choice: { form: { aplicaContrapago: true } },
    brings: { isCollected: true, declaredValue: 95_000 },
  },
  { what: "to collect nothing", choice: { form: { aplicaContrapago: false } }, brings: { isCollected: false } },
  {
    what: "a value below the carriers' minimum",
    order: transfer,
    choice: { form: { valorDeclarado: "30000" } },
    brings: { declaredValue: 60_000 },
  },
  {
    what: "a higher value, and the weight",
    order: transfer,
    choice: { form: { valorDeclarado: "300000", peso: "2.5", diceContener: "Velas" } },
    brings: { declaredValue: 300_000, kg: 2.5, contents: "Velas" },
  },
  {
    what: "another address",
    choice: { form: { destinoAddress: "Calle 1 # 2-3" } },
    brings: { recipient: { address: "Calle 1 # 2-3", cityCode: "05001000" } },
  },
  {
    what: "a third city for a customer who has moved",
    customer: { ...eva, ...inCali },
    choice: { form: toPasto },
    brings: { recipient: { address: inCali.address, cityCode: "52001000" } },
  },
  {
    what: "nothing for a customer who has moved",
    customer: { ...eva, ...inCali, name: "Eva Ruiz Gil" },
    brings: { recipient: { name: "Eva Ruiz Gil", address: inCali.address, cityCode: "76001000" } },
  },
  { what: "nothing after an advance", order: madeToOrder, brings: { isCollected: true, declaredValue: 65_000 } },
  {
    what: "to collect nothing after an advance",
    order: madeToOrder,
    choice: { form: { aplicaContrapago: false } },
    brings: { isCollected: false, declaredValue: 95_000 },
  },
  {
    what: "that the buyer pays the shipping",
    choice: { isIncluded: true },
    brings: { isCollected: true, declaredValue: 115_971 },
  },
])("the carrier brings what somebody chose, at once or later: $what", async ({ choice = {}, brings, ...given }) => {
  // Counted before either request, so that the two new parcels can be told from those of earlier
  // rows.
  const before = await listParcels();
  const { recipient, ...parcel } = brings;
  const expected = expect.objectContaining({ ...parcel, recipient: expect.objectContaining(toFields(recipient)) });

  // First way: the guide is asked for straight from the open panel, without saving the quote.
  const panel = await openOrders(given);
  await chooseOffer(panel.desk, panel.order, choice);
  prepareGuideFromPanel(panel.desk);
  const shown = [readShown(panel.desk)];
  await confirmGuideRequest(panel.desk, "");
  expect(panel.desk.state.getState().lastFailure).toBeNull();

  // Second way: the quote is saved first and the guide is asked for from the card, on a freshly
  // opened page. Both ways must lead to the same parcel.
  const card = await openOrders(given);
  await chooseOffer(card.desk, card.order, choice);
  await saveOrderShippingQuote(card.desk);
  // Saving changes the order in the page's data and not the object this test holds, so the saved
  // one is read back.
  const [saved = card.order] = card.desk.shell.getState().data.orders;
  requestGuideForOrder(card.desk, saved);
  // Put in front because the card's parcel is the later one and the list runs from newest to
  // oldest.
  shown.unshift(readShown(card.desk));
  await confirmGuideRequest(card.desk, "");
  expect(card.desk.state.getState().lastFailure).toBeNull();

  // Cuts the earlier parcels off the end: with 4 before and 6 now, slice(0, -4) keeps the first 2.
  // With none before, -0 is falsy and undefined keeps the whole list, where slice(0, -0) would
  // keep nothing.
  const parcels = (await listParcels()).slice(0, -before.length || undefined);
  expect(parcels).toEqual([expected, expected]);
  // The question must have named the same person and address that the parcel then went to.
  expect(parcels.map((parcel) => parcel.recipient)).toMatchObject(shown);
});

/** Whom the question before the guide names. */
function readShown(desk: ShippingDesk) {
  const { pendingRequest } = desk.state.getState();
  // Fails with a clear reason when no question is open, instead of on a missing property.
  if (!pendingRequest) throw new Error("Nobody is asked");
  const { name, address, cityCode } = readGuideRecipient(desk, pendingRequest);
  return { name, address, cityCode };
}

// The quote is made while the order is still to be paid at the door, and the payment changes
// afterwards. What counts is the payment at the time of the guide, not the one that was quoted.
test.each([
  { what: "nothing that was paid by transfer since", paid: transfer, brings: { isCollected: false } },
  {
    what: "the rest after an advance by transfer",
    paid: { paymentMethod: "Transferencia", paymentStatus: "partial", madeToOrderDownPayment: advance },
    brings: { isCollected: true, declaredValue: 65_000 },
  },
])("of an order that was quoted to be paid at the door, the carrier collects $what", async ({ paid, brings }) => {
  const { desk, order } = await openOrders();
  await chooseOffer(desk, order, {});
  await saveOrderShippingQuote(desk);
  await cloud((store) => store.update("orders", order.id, paid));
  // Page and cloud get the same change, so the request is not refused because the two disagree.
  desk.shell.setState(({ data }) => ({ data: { ...data, orders: data.orders.map((row) => ({ ...row, ...paid })) } }));
  const [changed = order] = desk.shell.getState().data.orders;
  requestGuideForOrder(desk, changed);
  await confirmGuideRequest(desk, "");
  expect(desk.state.getState().lastFailure).toBeNull();
  expect((await listParcels())[0]).toMatchObject(brings);
});

test.each([
  {
    from: "the order's card",
    // Here the correction comes after the question has been opened.
    async begin({ desk, order }: Page, correct: () => void) {
      requestGuideForOrder(desk, order);
      correct();
    },
  },
  {
    from: "the panel",
    // Here the correction comes after the quote, but before the panel asks its question.
    async begin({ desk, order }: Page, correct: () => void) {
      await chooseOffer(desk, order, {});
      correct();
      prepareGuideFromPanel(desk);
    },
  },
])("a guide from $from waits for a customer who is corrected meanwhile", async ({ begin }) => {
  const page = await openOrders();
  // The page has the correction, marked as not yet synced, while the cloud still holds the former
  // address.
  await begin(page, () => page.hearOf({ ...corrected, localFirst: { pendingSync: true, status: "pending" } }));
  // Deliberately not awaited: the request has to wait for the correction, which arrives further
  // down. Awaiting it here would keep the test from ever getting there.
  const asking = confirmGuideRequest(page.desk, "");
  // Another order gets its guide before the correction reaches the cloud.
  const other = await openOrders();
  // Shows that the waiting request holds up no other page's guide.
  requestGuideForOrder(other.desk, other.order);
  await confirmGuideRequest(other.desk, "");
  await page.keepCustomer(corrected);
  // Without the pending mark the customer counts as synced, and the waiting request can go on.
  page.hearOf(corrected);
  await asking;
  // The corrected parcel is the newest although it was asked for first, since the other one was
  // sent while it waited.
  expect((await listParcels())[0]).toMatchObject({ recipient: { address: corrected.address } });
});

type Page = Awaited<ReturnType<typeof openOrders>>;

/**
 * Gives the message of the failure, or undefined when the guide went through.
 */
const sendFromPanel = async (desk: ShippingDesk) => {
  prepareGuideFromPanel(desk);
  await confirmGuideRequest(desk, "");
  return desk.state.getState().lastFailure?.message;
};

test.each([
  {
    what: "a guide was refused",
    async begin(desk: ShippingDesk) {
      const functionName = "shippingCreatePreShipment99Envios";
      // Meant for the first request; the test's second one has to succeed.
      await switchesOf(backend).chooseOutcome({ functionName, outcome: "refused" });
      expect(await sendFromPanel(desk)).toContain("99Envios rechazo la creacion");
    },
  },
  { what: "the quote was saved", begin: saveOrderShippingQuote },
])("a panel in which $what sends nothing to a former address", async ({ begin }) => {
  // The offer is chosen for the former address, and both cloud and page learn the new one before
  // the panel is used again. Neither a refused guide nor a saved quote may leave the old address
  // behind in the panel.
  const { desk, order, keepCustomer, hearOf } = await openOrders();
  await chooseOffer(desk, order, {});
  await keepCustomer(corrected);
  hearOf(corrected);
  await begin(desk);
  expect(await sendFromPanel(desk)).toBeUndefined();
  expect((await listParcels())[0]).toMatchObject({ recipient: { address: corrected.address } });
});

test("nothing is sent at another city's price to a customer who moves while the panel is open", async () => {
  const { desk, order, keepCustomer, hearOf } = await openOrders();
  await chooseOffer(desk, order, {});
  const before = await listParcels();
  // Customers have no code of their city.
  const moved = { ...eva, ...inCali, cityCode: "" };
  await keepCustomer(moved);
  hearOf(moved);
  // Pressed twice because the first refusal must not clear the way for the second: the old price
  // belongs to another city, and a new quote is needed first.
  for (const _press of [1, 2]) expect(await sendFromPanel(desk)).toBe("Selecciona la ciudad destino antes de cotizar.");
  expect(await listParcels()).toEqual(before);
  // The form already shows the new city and street, so the person sees what has to be quoted
  // again.
  expect(desk.state.getState().panel?.form).toMatchObject({ destinoNombre: "CALI", destinoAddress: inCali.address });
});

test("why the panel asks for no guide is also said over its long form", async () => {
  const { desk, notices, order } = await openOrders({ customer: { ...eva, document: "" } });
  await chooseOffer(desk, order, {});
  prepareGuideFromPanel(desk);
  const { panel, pendingRequest } = desk.state.getState();
  // No question is opened, so nothing can be confirmed by mistake.
  expect(pendingRequest).toBeNull();
  expect(panel?.errorMessage).toBe("El cliente debe tener documento para generar guia real en 99Envios.");
  expect(notices).toEqual([panel?.errorMessage]);
});

test("where another device has corrected the customer, nothing is sent to the former address", async () => {
  const { desk, order, keepCustomer } = await openOrders();
  const before = await listParcels();
  // hearOf is left out on purpose: the page goes on showing the former address, as it would when
  // the change was made elsewhere.
  await keepCustomer(corrected);
  const ask = async () => {
    requestGuideForOrder(desk, order);
    await confirmGuideRequest(desk, "");
    return desk.state.getState().lastFailure?.message;
  };
  // The first request is refused and the second goes through, because by then the page can have
  // read the customer again through onRefreshRecords.
  expect(await ask()).toBe("El pedido o su cliente cambiaron. Revisa a dónde va el envío y vuelve a pedir la guía.");
  expect(await listParcels()).toEqual(before);
  expect(await ask()).toBeUndefined();
  expect((await listParcels())[0]).toMatchObject({ recipient: { address: corrected.address } });
});

/**
 * Differs from the customer's own address and takes precedence over it for the parcel.
 */
const toCousin = { shippingAddress: "Carrera 80 # 1-2" };

test.each([
  {
    what: "a sale whose guide is made at once",
    async ask({ desk, order }: Page) {
      const wanted = { orderId: order.id, orderNumber: "QV-7", requestedAt: 1 };
      // Puts the request where the sale screen would leave it, then runs the same function that
      // the page runs on each change.
      desk.shell.setState(({ data }) => ({ data: { ...data, autoShippingGuideRequest: wanted } }));
      await runAutoGuideRequest(desk);
    },
  },
  {
    what: "another attempt",
    async ask({ desk, order }: Page) {
      // The retry finds its order through this failure.
      desk.state.setState({ lastFailure: { orderId: order.id, message: "99Envios no respondió." } });
      await retryGuideRequest(desk);
    },
  },
])("a parcel that goes elsewhere than its sale says waits for a yes: $what", async ({ ask }) => {
  const before = await listParcels();
  const page = await openOrders({ customer: { ...eva, ...toCousin } });
  await ask(page);
  // Both ways would normally send without asking. Here they must stop at the question, and the
  // parcel leaves only after the confirmation below.
  expect(await listParcels()).toEqual(before);
  expect(readShown(page.desk)).toMatchObject({ address: toCousin.shippingAddress });
  await confirmGuideRequest(page.desk, "");
  expect((await listParcels())[0]).toMatchObject({ recipient: { address: toCousin.shippingAddress } });
});

test("of many guides none goes where somebody sends it after the question", async () => {
  const before = await listParcels();
  const { desk, order, keepCustomer, hearOf } = await openOrders();
  const changed = { ...eva, ...toCousin };
  await keepCustomer(changed);
  // The cloud already has the new address, but the page hears of it only through this callback,
  // while the guides are being generated. The order must then end up among the failures and not be
  // sent to either address.
  const generated = await generateMissingGuides(desk, [order], () => hearOf(changed));
  const reason = "El pedido o su cliente cambiaron. Revisa a dónde va el envío y vuelve a pedir la guía.";
  expect(generated).toMatchObject({ orders: [], failures: [{ reason }] });
  expect(await listParcels()).toEqual(before);
});
