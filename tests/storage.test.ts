import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { createOwner, signIn } from "./signIn";

const removeDatabase = () => Object.defineProperty(window, "indexedDB", { value: undefined });

const fillDisk = () => {
  const refuse = () => {
    throw new DOMException("No room", "QuotaExceededError");
  };
  Storage.prototype.setItem = refuse;
  IDBObjectStore.prototype.put = refuse;
};

test.for([
  { device: "without a database", spoil: removeDatabase, says: "Este navegador no guarda datos" },
  { device: "with a full disk", spoil: fillDisk, says: "el último cambio no quedó en este dispositivo" },
])("on a device $device the store opens, and says what may be lost", async ({ spoil, says }, { openDevice }) => {
  const device = await openDevice();
  await device.addInitScript(spoil);
  const page = await device.newPage();
  await page.goto("/login");
  await signIn(page, await createOwner(`${spoil.name.toLowerCase()}@quorvi.test`));
  await openStore(page).waitFor();
  const notice = page.getByRole("status").filter({ hasText: says });
  await notice.getByRole("button", { name: "Ocultar" }).click();
  await notice.waitFor({ state: "detached" });
  expect(await openStore(page).isVisible()).toBe(true);
});

test("a damaged note of the last use is replaced from the other one, and from the cloud", async ({ openDevice }) => {
  const device = await openDevice({ serviceWorkers: "allow" });
  const page = await device.newPage();
  await page.goto("/login");
  await page.evaluate(() => navigator.serviceWorker.ready);
  await signIn(page, await createOwner("damaged-record@quorvi.test"));
  await openStore(page).waitFor();
  const notice = page.getByText("Se dañó un dato guardado en este dispositivo.");

  await device.setOffline(true);
  await damageFastCopy(page);
  await page.reload();
  await openStore(page).waitFor();
  expect(await notice.count()).toBe(0);

  await damageFastCopy(page);
  await damageDatabaseCopy(page);
  await page.reload();
  await page.getByRole("heading", { name: "Sin conexión" }).waitFor();
  await notice.waitFor();
  await device.setOffline(false);
  await openStore(page).waitFor();
});

const openStore = (page: Page) => page.getByRole("heading", { level: 1, name: "La Esquina" });

function damageFastCopy(page: Page): Promise<void> {
  return page.evaluate(() => {
    const key = Object.keys(localStorage).find((name) => name.startsWith("quorvi:local-boot-fast:"));
    if (!key) throw new Error("There is no fast copy.");
    localStorage.setItem(key, '{"authUid":');
  });
}

function damageDatabaseCopy(page: Page): Promise<void> {
  return page.evaluate(async () => {
    const opening = indexedDB.open("quorvi-local-first");
    await new Promise((resolve) => {
      opening.onsuccess = resolve;
    });
    const records = opening.result.transaction("appMeta", "readwrite").objectStore("appMeta");
    const key = `boot:${localStorage.getItem("quorvi:local-boot-last-uid:v1")}`;
    const writing = records.put({ key, stores: "?" });
    await new Promise((resolve) => {
      writing.onsuccess = resolve;
    });
    opening.result.close();
  });
}
