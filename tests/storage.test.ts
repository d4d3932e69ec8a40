/*
 * Checks that the store still opens when a device cannot keep data or has kept damaged data.
 * Scripts that run before the application's own spoil the browser's storage, and the tests then
 * look for the notice that a person gets, or for its absence. The last test adds one kind of
 * damage after another, so its reloads and changes of network must stay in this order.
 */
import { expect } from "vitest";
import { test } from "./browserTest";
import { createOwner, openStore, signIn } from "./signIn";

const removeDatabase = () => Object.defineProperty(window, "indexedDB", { value: undefined });

const fillDisk = () => {
  // Stands inside the outer function because only the source of that function is sent to the
  // browser, where nothing from this module exists.
  const refuse = () => {
    throw new DOMException("No room", "QuotaExceededError");
  };
  // Changing the prototypes reaches local and session storage as well as each object store, while
  // reading still works.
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
  // Without an active service worker, the reloads without a network would have nothing to load the
  // application from.
  await page.evaluate(() => navigator.serviceWorker.ready);
  await signIn(page, await createOwner("damaged-record@quorvi.test"));
  await openStore(page).waitFor();
  const notice = page.getByText("Se dañó un dato guardado en este dispositivo.");

  // With the network cut, the cloud cannot replace the damaged note, so the copy in the database
  // has to.
  await device.setOffline(true);
  await device.addInitScript(damageFastCopy);
  await page.reload();
  await openStore(page).waitFor();
  expect(await notice.count()).toBe(0);

  // Scripts added to a device pile up, so this reload damages both copies and nothing on the
  // device can stand in.
  await device.addInitScript(damageDatabaseCopy);
  await page.reload();
  await page.getByRole("heading", { name: "Sin conexión" }).waitFor();
  await notice.waitFor();
  await device.setOffline(false);
  await openStore(page).waitFor();
});

/**
 * Both functions run when a page begins to load, so that nothing is saved between the damage and the start of the
 * application.
 */
function damageFastCopy(): void {
  for (const storage of [localStorage, sessionStorage]) {
    const key = Object.keys(storage).find((name) => name.startsWith("quorvi:local-boot-fast:"));
    // The text breaks off after a key, so parsing it as JSON fails.
    if (key) storage.setItem(key, '{"authUid":');
  }
}

function damageDatabaseCopy(): void {
  const opening = indexedDB.open("quorvi-local-first");
  opening.onsuccess = () => {
    const key = `boot:${localStorage.getItem("quorvi:local-boot-last-uid:v1")}`;
    opening.result.transaction("appMeta", "readwrite").objectStore("appMeta").put({ key, stores: "?" });
    // The connection closes only after its pending transaction has finished, so the write above is
    // not lost.
    opening.result.close();
  };
}
