/*
 * Two tests check that a store outlives trouble with a device or the cloud. One speeds up the
 * page's clock until a local copy appears in IndexedDB. The other sells on one device, closes it,
 * and looks for the sale on a second device whose backend is cut off.
 */
import { expect, inject } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { sell } from "./counterPage";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a device keeps a copy of its store by itself, once nobody has changed anything for a while", async ({
  openTill,
}) => {
  const till = await openTill(await createOwner("automatic-copy@quorvi.test"));
  await till.getByRole("button", { name: "Agregar Almojábana al carrito" }).waitFor();
  await till.clock.install();
  await sell(till, "Almojábana", 1);
  const waitAndCount = async () => {
    // Each poll moves the page's clock on by 30 seconds, so the quiet period passes without really
    // waiting for it.
    await till.clock.fastForward(30_000);
    return till.evaluate(countCopies);
  };
  await expect.poll(waitAndCount, ONE_STEP).toBe(1);
});

function countCopies(): Promise<number> {
  return new Promise((resolve) => {
    const opening = indexedDB.open("quorvi-local-first");
    opening.onsuccess = () => {
      const counting = opening.result.transaction("local_backups").objectStore("local_backups").count();
      counting.onsuccess = () => resolve(counting.result);
      // Closing waits for transactions that are still running, so the count above is completed.
      opening.result.close();
    };
  });
}

test("whoever lost a phone has the whole shop on the next one, also once the cloud can't be reached", async ({
  openTill,
}) => {
  const owner = await createOwner("lost-phone@quorvi.test");
  const lost = await openTill(owner);
  await sell(lost, "Pan campesino", 5);
  const cloud = await openOwnerCloud(owner);
  // The sale has to reach the cloud before the first device is closed, as the next one can't get
  // it from anywhere else.
  await expect.poll(async () => JSON.stringify(await cloud.list("sales")), ONE_STEP).toContain("Pan campesino");
  await lost.context().close();

  const next = await openTill(owner, PHONE);
  // The backend may be cut off only after this key is stored. The rest of the key isn't checked.
  await next.waitForFunction(() =>
    Object.keys(localStorage).some((key) => key.startsWith("quorvi-cloud-recovery-at:")),
  );
  await next.context().route(`${inject("backendUrl")}/**`, (request) => request.abort());
  // This page has never been opened on the new device.
  const bar = next.getByRole("navigation", { name: "Navegación principal móvil" });
  await bar.getByRole("button", { name: "Pedidos" }).tap();
  await next.getByRole("button", { name: "Todos los pedidos" }).tap();
  const all = next.getByRole("dialog", { name: "Todos los pedidos" });
  await all.getByRole("article").filter({ hasText: "5x Pan campesino" }).waitFor();
});
