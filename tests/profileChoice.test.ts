/*
 * One till is started and unlocked again and again: at first, after a reload, after a reload
 * without a network, and after its PIN was changed in the cloud. The cart filled after the first
 * unlocking is the state that has to survive all of this, so it is looked for after each one.
 */
import type { Page } from "playwright-core";
import { hashCredential } from "../src/admin/team/profileCredential";
import { test } from "./browserTest";
import { addToCart } from "./counterPage";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a till asks at each start who is there, also without a network, and again once the PIN is another: the cart stays", async ({
  openTill,
}) => {
  const owner = await createOwner("profile-choice@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { requireProfileSelection: true });
  // The reload without a network needs a service worker to answer for the page.
  const till = await openTill(owner, { serviceWorkers: "allow" });
  await enterAsCashier(till, "1234");
  await addToCart(till, "Aguacate", 2);
  const cart = till.getByRole("list", { name: "Carrito" }).getByText("Aguacate");
  await cart.waitFor();

  await till.reload();
  await enterAsCashier(till, "1234");
  await cart.waitFor();

  // Going offline before a worker is active could leave the reload with nothing to load.
  await till.evaluate(() => navigator.serviceWorker.ready);
  await till.context().setOffline(true);
  await till.reload();
  await enterAsCashier(till, "1234");
  await cart.waitFor();
  await till.context().setOffline(false);

  const updatedAt = new Date().toISOString();
  // The new hash is written before the new settings version, so a till that reacts to the version
  // can already find it.
  await cloud.write("profiles", "cashier", { pinHash: await hashCredential("8642"), credentialUpdatedAt: updatedAt });
  const news = { localSync: { modules: { settings: { version: crypto.randomUUID(), updatedAt } } } };
  await cloud.write("stores", "la-esquina", news, ["localSync.modules.settings"]);
  await till.getByText("La clave de Caja 1 cambió.").waitFor();
  await enterAsCashier(till, "8642");
  await cart.waitFor();
});

/**
 * Nothing is pressed after the PIN is filled in. That it was accepted shows in the caller's next
 * step, which needs the unlocked till.
 */
async function enterAsCashier(till: Page, pin: string): Promise<void> {
  await till.getByText("¿Qué perfil vas a usar?").waitFor();
  await till.getByRole("button", { name: "Caja 1" }).click();
  await till.getByLabel("Clave del perfil").fill(pin);
}
