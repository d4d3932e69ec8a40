/*
 * Checks what the owner's decisions on buyers' payments, and the refreshing of a marketplace's
 * order, do to the cloud, the notices and the page's rows. takeOrder places an order through the
 * catalog's own backend code, and openPage gives a page that records whatever it is asked to show.
 * A decision only puts a question. The test then runs that question's action itself, which stands
 * for the owner's answer, and reads the result from the cloud.
 */
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { placeCatalogOrder } from "../../../backend/catalogCheckout/catalogOrders";
import { accountDataPath, PlainDocuments } from "../../../backend/plainDocuments";
import type { Fields } from "../../core/rules/cloudValues";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { createTestShell } from "../../pos/testing/posShell";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { RunningOrderTasks } from "../card/orderActions";
import { createOrderTasks } from "./orderTasks";

/**
 * The shop has to be open before the modules below load, so they are imported here and not at the
 * top.
 */
const { backend, cloud, session } = await openTestShop();
const { catalogClient, mercadoLibreClient } = await import("../../core/backend/backendClients");
const { decideCatalogTransfer, decidePaidCatalogOrder } = await import("./buyerPayments");
const { refreshMarketplaceOrder } = await import("./refreshMarketplaceOrder");
const { ownerUid } = session;

beforeEach(() => cloud((store) => store.set("stores", "s1", { name: "Café Alma" })));

/** The owner's device, which shows the page of orders. */
function openPage() {
  // Notices are kept with all their arguments, so a test also sees whether a kind such as success
  // was given.
  const notices: unknown[][] = [];
  const written: Fields[] = [];
  const questions: ConfirmRequest[] = [];
  let running: RunningOrderTasks = {};
  const shell = createTestShell({
    settings: { activeStoreId: "s1", shippingOwnerUid: ownerUid },
    actions: {
      showNotification: (...notice) => notices.push(notice),
      // Each row gets the name of its collection, because orders and sales land in the same list.
      onCloudRecordsWritten: (collection, records) => written.push(...records.map((row) => ({ collection, ...row }))),
    },
  });
  // A question is only kept. Nothing happens until a test calls its action, so waitSeconds is
  // checked as a number and never waited for.
  const actions = { ...shell.actions, setConfirmDialog: (question: ConfirmRequest) => questions.push(question) };
  // Keeps the latest state that the tasks publish, from which getRunning reads the id of the order
  // being decided.
  const tasks = createOrderTasks((now) => {
    running = now;
  });
  const page = { shell: { ...shell, actions: { ...actions, onQueueOfflineDelivery: vi.fn() } }, tasks };
  return { page, notices, written, questions, getRunning: () => running.buyerPayment };
}

/**
 * The cloud isn't emptied between tests, so each order needs an id of its own.
 */
let orderCount = 0;
async function takeOrder(provider: string): Promise<OrderListEntry> {
  const id = `o${++orderCount}`;
  const order = {
    ownerUid,
    storeId: "s1",
    orderId: id,
    sessionId: `session-${id}`,
    orderNumber: `QV-${id}`,
    provider,
    paymentMethod: "Transferencia",
    customer: { name: "Eva" },
    deliveryMode: "pickup" as const,
    items: [],
  };
  // The order comes from the function that takes catalog orders, so its payment has the fields
  // that the decisions look for. Both views write to one draft, and so in one change.
  await backend.database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath(ownerUid));
    placeCatalogOrder({ root: new PlainDocuments(draft, ""), account }, order, "2026-03-05");
  });
  // The blank status comes last and wins over the stored one. The status that a test expects is
  // therefore read from the cloud and not from this row.
  return { ...(await cloud((store) => store.get("orders", id))), id, sourceType: "order", status: "" };
}

const decisions = {
  confirmTransfer: (order: OrderListEntry, page: Page) => decideCatalogTransfer(order, "confirm", page),
  rejectTransfer: (order: OrderListEntry, page: Page) => decideCatalogTransfer(order, "reject", page),
  cancelTransfer: (order: OrderListEntry, page: Page) => decideCatalogTransfer(order, "cancel", page),
  confirmPaidOrder: (order: OrderListEntry, page: Page) => decidePaidCatalogOrder(order, "confirm", page),
  rejectPaidOrder: (order: OrderListEntry, page: Page) => decidePaidCatalogOrder(order, "reject", page),
};
type Page = ReturnType<typeof openPage>["page"];

// The table's names are keys of the decisions above, and their ending also chooses the provider of
// the order.
test.each<{ decision: keyof typeof decisions; title: string; waitSeconds: number; notice: string; status: string }>([
  {
    decision: "confirmTransfer",
    title: "Confirmar transferencia",
    waitSeconds: 2,
    notice: "Transferencia confirmada.",
    status: "pending_delivery",
  },
  {
    decision: "rejectTransfer",
    title: "Rechazar transferencia",
    waitSeconds: 1,
    notice: "Transferencia rechazada.",
    status: "canceled",
  },
  {
    decision: "cancelTransfer",
    title: "Cancelar orden",
    waitSeconds: 1,
    notice: "Orden cancelada.",
    status: "canceled",
  },
  {
    decision: "confirmPaidOrder",
    title: "Confirmar pedido pagado",
    waitSeconds: 1,
    notice: "Pedido confirmado y enviado a preparacion.",
    status: "pending_delivery",
  },
  {
    decision: "rejectPaidOrder",
    title: "Rechazar y devolver dinero",
    waitSeconds: 2,
    notice: "Pedido rechazado y devolucion solicitada.",
    status: "canceled",
  },
])("«$title» waits $waitSeconds s, and ends with $notice", async ({ decision, title, waitSeconds, notice, status }) => {
  // The three names that end in Transfer get an order by transfer, and the two for paid orders get
  // one by wompi.
  const isTransfer = decision.endsWith("Transfer");
  const order = await takeOrder(isTransfer ? "transfer" : "wompi");
  const { page, notices, written, questions, getRunning } = openPage();
  decisions[decision](order, page);
  expect(questions).toMatchObject([{ title, waitSeconds }]);
  if (decision === "rejectTransfer" || decision === "cancelTransfer") {
    // The order has no items, so the amount is 0. The pattern takes any kind of space after the
    // sign, since formatted money often has one that doesn't break.
    expect(questions[0]?.msg).toMatch(/^Eva paga \$\s0 por transferencia\./);
  }
  // Started but not awaited, so that the next lines see the page while the decision is still under
  // way.
  const deciding = questions[0]?.action?.();
  expect(getRunning()).toBe(order.id);
  // Another order's decision waits for this one.
  decisions[decision]({ ...order, id: "other" }, page);
  await deciding;
  // Still one question: the decision for the other order asked nothing while this one ran.
  expect(questions).toHaveLength(1);
  expect(getRunning()).toBe("");
  expect(notices).toEqual([[notice, "success"]]);
  expect(await cloud((store) => store.get("orders", order.id))).toMatchObject({ status });
  expect(written).toMatchObject([{ collection: "orders", id: order.id, status }]);
});

test("a refusal of the cloud is read as it stands, and an order without a payment asks nothing", async () => {
  const order = await takeOrder("transfer");
  const { page, notices, questions, getRunning } = openPage();
  // Both questions are put before either is answered, as on two open pages. The rejection is taken
  // first, so the confirmation meets a payment that is already settled.
  decisions.rejectTransfer(order, page);
  decisions.confirmTransfer(order, page);
  for (const { action } of questions) await action?.();
  expect(notices).toEqual([
    ["Transferencia rechazada.", "success"],
    ["Este pago ya fue rechazado.", "error"],
  ]);
  expect(getRunning()).toBe("");
  // This payment names a provider and nothing else. No third question appears.
  decisions.confirmTransfer({ ...order, catalogPayment: { provider: "transfer" } }, page);
  expect(questions).toHaveLength(2);
});

test("a decision whose answer gets lost is asked for again, and never told as failed once it is taken", async () => {
  const order = await takeOrder("transfer");
  const { page, notices, questions } = openPage();
  // Kept before the spy is set, so that the mock can let the cloud take the decision and then lose
  // the answer.
  const confirm = catalogClient.confirmTransfer;
  const lost = Object.assign(new Error("Sin respuesta"), { code: "functions/unavailable" });
  const confirming = vi.spyOn(catalogClient, "confirmTransfer").mockImplementationOnce(async (decision) => {
    await confirm(decision);
    throw lost;
  });
  decisions.confirmTransfer(order, page);
  // One answer by the owner makes two calls here: the first is taken but lost, and the second gets
  // through. The notice tells only of success.
  await questions[0]?.action?.();
  // Now two calls in a row are lost, which ends the asking, and the owner is told to try again.
  confirming.mockRejectedValueOnce(lost).mockRejectedValueOnce(lost);
  await questions[0]?.action?.();
  confirming.mockRestore();
  expect(notices).toEqual([
    ["Transferencia confirmada.", "success"],
    ["La nube no respondió. Vuelve a intentarlo: lo que ya haya quedado guardado no se repetirá.", "error"],
  ]);
  const sales = await cloud((store) => store.list("sales"));
  // The confirmation reached the cloud more than once, and still there is just one sale for the
  // order.
  expect(sales.filter(([, { orderId }]) => orderId === order.id)).toHaveLength(1);
});

test("a marketplace's figures are asked for until its payment is known", async () => {
  const order: OrderListEntry = { id: "ml", sourceType: "order", status: "shipped" };
  const { page, notices, written } = openPage();
  const refresh = () => refreshMarketplaceOrder(order, page.shell);
  // The order exists only on the page so far, so the marketplace's function refuses it and no row
  // is written.
  await refresh();
  expect({ notices, written }).toEqual({
    notices: [["Este pedido no existe en Mercado Libre.", "error"]],
    written: [],
  });
  const stored = { storeId: "s1", total: 50_000, marketplace: { provider: "mercadolibre" } };
  await cloud((store) => store.set("orders", "ml", stored));
  await refresh();
  // splice empties the list as it reads it, so each refresh is checked by itself. This one brings
  // the order alone, and its notice says that the net is still an estimate.
  expect(written.splice(0)).toMatchObject([{ collection: "orders", id: "ml" }]);
  await refresh();
  // With the payment known, the sale comes along with the order.
  expect(written.splice(0)).toMatchObject([
    { collection: "orders", id: "ml" },
    { collection: "sales", orderId: "ml" },
  ]);
  const brokenDown = Object.assign(new Error("INTERNAL"), { code: "functions/internal" });
  // The first answer says ok but brings no order, and the second is a failure. Each has its own
  // text, and INTERNAL isn't shown to the owner.
  vi.spyOn(mercadoLibreClient, "refreshOrder").mockResolvedValueOnce({ ok: true }).mockRejectedValueOnce(brokenDown);
  await refresh();
  await refresh();
  expect(written).toEqual([]);
  // The first notice was checked above, so the list begins with the second refresh.
  expect(notices.slice(1)).toEqual([
    ["Pedido actualizado; el neto sigue estimado porque falta el detalle completo del pago."],
    ["Pedido conciliado con Mercado Pago."],
    ["No se pudo actualizar el pedido.", "error"],
    ["No se pudo actualizar el pedido de Mercado Libre.", "error"],
  ]);
});
