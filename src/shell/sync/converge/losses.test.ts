import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { buildApplication, type StartApplication } from "../testing/buildApplication";
import { Lab, LIMIT_MS } from "./lab";

/** What the stories mean for money, for an afternoon's work, and for a parcel. */

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

async function open() {
  const lab = await Lab.open(startApplication);
  onTestFinished(() => lab.close());
  return { lab, a: lab.a.application, b: lab.b.application };
}

test(
  "an account's opening balance stays when a device without a network has renamed the account",
  async () => {
    const { lab, a, b } = await open();
    await a.saveAccount("nequi", { name: "Nequi", openingBalance: "" });
    await lab.meet();
    lab.a.setOnline(false);
    await a.saveAccount("nequi", { name: "Nequi de Alma" });
    await b.saveAccount("nequi", { openingBalance: "200000" });
    await lab.send(lab.b);
    expect(b.readMoney()).toMatchObject({ nequi: 200_000 });
    await lab.meet();
    for (const application of [a, b]) expect(application.readMoney()).toMatchObject({ nequi: 200_000 });
  },
  LIMIT_MS,
);

test(
  "an import's products stay when another device has changed its notes meanwhile",
  async () => {
    const { lab, a, b } = await open();
    await a.saveImport({ id: "lamps", name: "Lámparas de Yiwu" });
    await lab.meet();
    lab.a.setOnline(false);
    const items = ["uno", "dos", "tres"].map((id) => ({ id, name: `Lámpara ${id}`, quantity: 10 }));
    await a.correctImport("lamps", { items });
    await lab.clock.jump(60_000);
    await b.correctImport("lamps", { notes: "Llega el viernes" });
    await lab.send(lab.b);
    await lab.meet();
    for (const application of [a, b]) {
      const [lamps] = await application.readImports();
      expect(lamps).toMatchObject({ notes: "Llega el viernes", items });
    }
  },
  LIMIT_MS,
);

test(
  "a customer's new address is shown where it was read while an edit waited",
  async () => {
    const { lab, a, b } = await open();
    await a.saveCustomerLocalFirst({ id: "rosa", name: "Rosa Prieto", document: "1020", address: "Calle 1" });
    await lab.meet();
    lab.a.setOnline(false);
    await a.correctCustomer("rosa", { email: "rosa@quorvi.test" });
    await b.correctCustomer("rosa", { address: "Carrera 9 # 3-21" });
    await lab.send(lab.b);
    lab.a.setOnline(true);
    // The store's record tells of it before the edit is sent.
    await lab.hear(lab.a);
    await lab.send(lab.a);
    await lab.hear(lab.a);
    expect(a.getLists().customers).toMatchObject([{ address: "Carrera 9 # 3-21", email: "rosa@quorvi.test" }]);
  },
  LIMIT_MS,
);
