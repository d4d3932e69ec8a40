/*
 * Runs a real backend and follows one account through the portal: it is created, connected to a
 * store, given a delivered shipment and paid out. The steps depend on each other, since the
 * session from the first one opens the later pages, and the shipment supplies the money to
 * withdraw.
 */
import { httpsCallable } from "firebase/functions";
import { expect, onTestFinished, test } from "vitest";
import { startBackend } from "../../../startBackend";
import { connectClient } from "../../../testing/connectClient";
import { withStore } from "../../../testing/storeData";
import { saveShipment } from "../shipments";
import { type PageAnswer, PORTAL_PATH } from "./page";

const email = "alma@tienda.test";
/**
 * Belongs to the account through its email address. The recipient's name contains markup on
 * purpose, to show that the shipments page escapes it.
 */
const delivered = {
  guideNumber: "240000000001",
  accountEmail: email,
  carrierKey: "tcc",
  carrierName: "TCC",
  orderNumber: "QV-7",
  recipient: { name: "Eva <b>Ruiz</b>", document: "1", phone: "1", address: "", cityCode: "", city: "CALI" },
  origin: { city: "" },
  contents: "",
  observation: "",
  kg: 1,
  declaredValue: 95_000,
  isCollected: true,
  price: 18_000,
  state: "delivered" as const,
  createdAt: "2026-03-05T10:00:00.000Z",
};

test("an account that was made in the portal connects a store, and its money is paid out once", async () => {
  const backend = await startBackend({ port: 0 });
  onTestFinished(backend.close);
  // Sends a POST even to open a page, because the portal answers other methods with the bare shell
  // instead of JSON.
  const open = async (path: string, form: Record<string, string> = {}, session = "") => {
    const request = { method: "POST", headers: { "X-Session": session }, body: String(new URLSearchParams(form)) };
    return (await (await fetch(backend.url + PORTAL_PATH + path, request)).json()) as PageAnswer;
  };
  const account = { email, password: "secreta-1" };
  const { session } = await open("", account);
  // Sending the same form twice must give the notice about the existing address, not a second
  // account.
  expect((await open("", account)).html).toContain("Ya hay una cuenta con ese correo.");

  const owner = await connectClient(backend, { email: "portal@quorvi.test" });
  await withStore(backend, owner.uid, (store) => store.set("stores", "s1", { name: "Café Alma" }));
  const connect = httpsCallable(owner.functions, "shippingConnectAccount99Envios");
  await connect({ ...account, ownerUid: owner.uid, storeId: "s1" });

  await backend.database.change((draft) => void saveShipment(draft, delivered));
  // The same page is asked for without and then with the session, so the sign-in message is shown
  // to depend on the session alone.
  expect((await open("/dashboard99/envios-completos")).html).toContain("No se encuentra el Tocken");
  expect((await open("/dashboard99/envios-completos", {}, session)).html).toContain(
    "Eva &#60;b&#62;Ruiz&#60;/b&#62;, CALI",
  );
  // The amount is the whole gain of the shipment: 95,000 collected less 18,000 for the guide
  // leaves 77,000.
  const withdraw = () => open("/dashboard99/retiros", { amount: "77000" }, session);
  // Both withdrawals are sent at once, and exactly one may succeed, since the money is enough for
  // one.
  const answers = await Promise.all([withdraw(), withdraw()]);
  expect(answers.filter(({ html }) => html.includes("Retiraste"))).toHaveLength(1);
});
