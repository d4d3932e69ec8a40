/*
 * Plays whole payments against a running backend and checks the session's status, the stock and
 * the address that the buyer returns to. `beginPayment` prepares a store with a connected gateway,
 * an order and an opened payment, and returns functions to act as the buyer, the gateway or the
 * store. The tests share one backend, so each passes its own name, from which the account's email,
 * the order and the session are made.
 */
import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { changeAsInCloud } from "../asInCloud";
import { placeCatalogOrder } from "../catalogCheckout/catalogOrders";
import { readSession } from "../catalogCheckout/checkoutSessions";
import { beginStoreDeletion } from "../deletion/deletions";
import { FunctionCall } from "../functionCall";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import type { ReceivedNotice } from "../services/gateways";
import { playServices } from "../services/playServices";
import { type Backend, startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { beginGatewayPayment, findOpenedPayment } from "./gateways";
import { GATEWAY_PATH, SIGNATURE_HEADER, signNotice } from "./played/sampleGateways";

let backend: Backend;
beforeAll(async () => {
  // Port 0 lets the system pick a free port, so addresses are built from `backend.url`.
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

/**
 * The store connects its gateway with this event secret, and the tests sign notices with it. Both
 * must be the same for a signature to hold.
 */
const SECRET = "evt_1";
const page = "http://localhost:5173/catalogo/cafe-alma/mayorista";

/** Begins a payment of 10,000 at Wompi for two pieces of soap. The store has five. */
async function beginPayment(name: string, returnUrl = page) {
  const owner = await connectClient(backend, { email: `${name}@quorvi.test` });
  onTestFinished(owner.close);
  const place = { ownerUid: owner.uid, storeId: "s1" };
  const sessionId = `session-${name}`;
  // Runs the work within one change of the database, with documents below the owner's account,
  // documents from the root, and a call as the server's functions get it.
  const use = <Result>(work: (account: PlainDocuments, root: PlainDocuments, call: FunctionCall) => Result) =>
    backend.database.change((draft) => {
      const surroundings = {
        backendUrl: backend.url,
        pageOrigin: "http://localhost:5173",
        callerAddress: "",
        wantedOutcome: "",
        services: playServices({ change: changeAsInCloud(backend.database) }),
        bucket: "",
      };
      const call = new FunctionCall("test", undefined, draft, { ...surroundings, secrets: backend.database.secrets });
      return work(new PlainDocuments(draft, accountDataPath(owner.uid)), new PlainDocuments(draft, ""), call);
    });
  // The catalog has two public entries: a short one, marked as a mere alias, and one with the
  // owner and the store in its key. The last test expects a refused return address to be replaced
  // by the second.
  await use((account, root) => {
    account.set("stores", "s1", { name: "Café Alma" });
    account.set("inventory", "soap", { storeId: "s1", name: "Jabón", price: 5_000, stock: 5 });
    root.set("public_catalogs", "cafe-alma", { ...place, snapshotAliasOnly: true });
    root.set("public_catalogs", `cafe-alma-${owner.uid}_s1`, place);
  });
  // Completes the function's name and adds the store to each request: "Connect" calls
  // `catalogPaymentConnect`.
  const ask = (functionName: string, request: object) =>
    httpsCallable(owner.functions, `catalogPayment${functionName}`)({ ...place, ...request });
  const credentials = { publicKey: "pub", privateKey: "prv", integritySecret: "int", eventSecret: SECRET };
  await ask("Connect", { provider: "wompi", credentials });
  // The connection's id is read back from the list, because the order, the payment and later calls
  // refer to it as `methodId`.
  const { connections } = (await ask("GetConnections", {})).data as { connections: { id: string }[] };
  const methodId = connections[0]?.id ?? "";
  await ask("SetEnabled", { connectionId: methodId, enabled: true });

  const expiresAt = "2099-01-01T00:00:00.000Z";
  await use((account, root, call) => {
    const order = { ...place, sessionId, orderNumber: "QV-7", expiresAt };
    const purchase = {
      ...order,
      orderId: `order-${name}`,
      provider: "wompi",
      methodId,
      paymentMethod: "Wompi",
      items: [{ id: "soap", productId: "soap", name: "Jabón", price: 5_000, quantity: 2 }],
      customer: { name: "Eva" },
      deliveryMode: "pickup" as const,
    };
    // Placing the order already takes the goods: two of five pieces leave a stock of 3 while the
    // payment is pending. The amount below is the same purchase, 2 × 5,000 = 10,000.
    placeCatalogOrder({ root, account }, purchase, new Date().toISOString());
    beginGatewayPayment(call, { ...order, methodId, amount: 10_000, currency: "COP", returnUrl });
  });
  const address = `${backend.url}${GATEWAY_PATH}/${sessionId}`;
  // Presses a button on the played gateway's page. The redirect isn't followed, so a test can read
  // its `Location`, and nothing has to run at the shop's address.
  const choose = (outcome: string) =>
    fetch(address, { method: "POST", body: new URLSearchParams({ outcome }), redirect: "manual" });
  // Sends a notice straight to the backend. The gateway in the path can be chosen apart from the
  // notice, which lets a test send a Wompi notice to another gateway's address.
  const send = ({ body, readHeader }: ReceivedNotice, gateway = "wompi") =>
    fetch(`${backend.url}/gateway-notices/${gateway}`, {
      method: "POST",
      body,
      headers: { [SIGNATURE_HEADER]: readHeader(SIGNATURE_HEADER) ?? "" },
    });
  const look = () =>
    use((account, root) => ({
      status: readSession(root, sessionId)?.status,
      stock: account.get("inventory", "soap")?.stock,
    }));
  const payment = findOpenedPayment(backend.database, sessionId);
  if (!payment) throw new Error("The gateway knows no payment");
  return { ask, methodId, address, choose, send, look, payment, place, use };
}

test("whoever pays goes back to the page that they came from, and the store has the order", async () => {
  const { address, choose, look, ask, methodId } = await beginPayment("paid");
  // The gateway's page names the store, the order and the amount with a dot between thousands. The
  // `s` flag lets the pattern run across line breaks.
  expect(await (await fetch(address)).text()).toMatch(/Café Alma.*QV-7.*10\.000/s);
  // The store may leave a gateway while somebody is paying there.
  await ask("Disconnect", { connectionId: methodId });
  const answer = await choose("approved");
  expect(answer.headers.get("Location")).toBe(`${page}?payment_session=session-paid`);
  expect(await look()).toEqual({ status: "approved", stock: 3 });
  // An approved payment can't be declined afterwards, so the stock stays at 3. A refund does
  // count, and brings the two pieces back: 3 + 2 = 5.
  await choose("declined");
  expect(await look()).toEqual({ status: "approved", stock: 3 });
  await choose("refunded");
  expect(await look()).toEqual({ status: "refunded", stock: 5 });
});

test.each(["declined", "cancelled", "failed", "expired"])(
  "a payment that is %s gives the goods back",
  async (outcome) => {
    const { choose, look } = await beginPayment(outcome);
    // Sending no outcome leaves the payment open, and the goods stay reserved until a final
    // outcome arrives.
    await choose("");
    expect(await look()).toEqual({ status: "pending_gateway", stock: 3 });
    await choose(outcome);
    expect(await look()).toEqual({ status: outcome, stock: 5 });
  },
);

test("a forged notice is refused, and a repeated one changes nothing", async () => {
  const { payment, send, look } = await beginPayment("forged");
  const approved = signNotice(payment, "approved", SECRET);
  const cheaper = signNotice({ ...payment, amount: 100 }, "approved", SECRET);
  // In order: signed with another secret, without a signature, changed after signing, sent to
  // another gateway's address, and about an unknown session. The last one is signed properly but
  // names 100 instead of 10,000, so it fails with 400 and not with 403.
  const forgeries = [
    send(signNotice(payment, "approved", "guessed")),
    send({ ...approved, readHeader: () => "" }),
    send({ ...approved, body: approved.body.replace("10000", "10001") }),
    send(approved, "epayco"),
    send(signNotice({ ...payment, sessionId: "another" }, "approved", SECRET)),
    send(cheaper),
  ];
  // `Promise.all` keeps the order of the list, so each status belongs to the forgery at the same
  // place.
  expect((await Promise.all(forgeries)).map(({ status }) => status)).toEqual([403, 403, 403, 403, 403, 400]);
  expect(await look()).toEqual({ status: "pending_gateway", stock: 3 });

  await send(approved);
  await send(signNotice(payment, "refunded", SECRET));
  // The first approval arrives again after the refund. Its id is already kept with the payment, so
  // it is answered with 200 and the order stays refunded.
  expect((await send(approved)).status).toBe(200);
  expect(await look()).toEqual({ status: "refunded", stock: 5 });
});

test.each(["approved", "refunded", "declined"] as const)(
  "a gateway's late notice, %s, brings nothing of a deleted store back",
  async (outcome) => {
    const { payment, place, send, use, look } = await beginPayment(`deleted-${outcome}`);
    // A refund needs an approved payment before it, so that one is settled while the store still
    // exists.
    if (outcome === "refunded") await send(signNotice(payment, "approved", SECRET));
    await backend.database.change((draft) => beginStoreDeletion(draft, place));
    const list = () =>
      use((account) => [...account.list("stores"), ...account.list("orders"), ...account.list("finances")]);
    // Taken after the deletion has begun and before the notice, so any difference later comes from
    // the notice alone.
    const [left, before] = [await list(), await look()];
    expect((await send(signNotice(payment, outcome, SECRET))).status).toBe(404);
    expect([await list(), await look()]).toEqual([left, before]);
  },
);

// Kept are the catalog's own subdomain and its path on the shop's origin. Refused are a foreign
// host with the right path, the subdomain or path of another catalog, a scheme other than the
// web's, and no address at all.
test.each([
  { asked: "https://cafe-alma.quorvi.localhost/producto/cafe?a=1#b", isKept: true },
  { asked: "http://localhost:5173/cafe-alma/cafe-500-g", isKept: true },
  { asked: "https://evil.test/catalogo/cafe-alma", isKept: false },
  { asked: "https://otra.quorvi.localhost/cafe-alma", isKept: false },
  { asked: "http://localhost:5173/catalogo/otra", isKept: false },
  { asked: "javascript://localhost/catalogo/cafe-alma", isKept: false },
  { asked: "", isKept: false },
])("a buyer returns to a page of the same catalog: $asked", async ({ asked, isKept }) => {
  // Dropping all but letters, digits and underscores from the address gives each case a name that
  // fits into an email and a session id.
  const { payment } = await beginPayment(`return-${asked.replace(/\W/g, "")}`, asked);
  const { origin, pathname, searchParams } = new URL(payment.returnUrl);
  const home = `http://localhost:5173/catalogo/cafe-alma-${payment.ownerUid}_s1`;
  // Query and fragment are left out of the comparison: "/producto/cafe?a=1#b" has to match as
  // "/producto/cafe". The session is added to the address in either case, so the page can find the
  // payment.
  expect(origin + pathname).toBe(isKept ? asked.replace(/[?#].*/, "") : home);
  expect(searchParams.get("payment_session")).toBe(payment.sessionId);
});
