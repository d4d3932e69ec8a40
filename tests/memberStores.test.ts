/*
 * Checks what happens to a staff device in an account's second store when the store is deleted or
 * the profile loses its right to work there. Two pages run side by side: the owner's, which lets
 * the device in and deletes the store, and the staff's, which sells. openInBranch prepares both
 * and leaves the staff page in the second store; the cloud handle then changes permissions and
 * shows which sales have arrived.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { type BrowserTools, ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner, openStore, signIn } from "./signIn";
import { acceptDevice, askForAccess, createCode, openStaffDevice, typePin } from "./staffAccess";

test("whoever works in all of the account's stores stays in the one that they open, until it is deleted", async ({
  page: owner,
  openDevice,
}) => {
  const { page, cloud } = await openInBranch({ owner, openDevice }, "member-stores@quorvi.test");
  await page.getByRole("button", { name: "Agregar Arepa de queso al carrito" }).click();
  const cart = page.getByRole("list", { name: "Carrito" }).getByText("Arepa de queso");
  await cart.waitFor();
  // The wait is set up before the reload, since the answer could otherwise pass unnoticed. The
  // cart is looked for again after the whole answer is in, because the confirmed session must not
  // move the person to another store.
  const confirmed = page.waitForResponse(/profileInviteRestoreSession/);
  await page.reload();
  await (await confirmed).finished();
  await cart.waitFor();
  await page.getByRole("button", { name: "Procesar" }).click();
  await page.getByText(/^Venta QV-/).waitFor();
  // The list must hold exactly one sale, and it must belong to the second store.
  await expect.poll(() => cloud.list("sales"), ONE_STEP).toMatchObject([{ storeId: "norte" }]);

  // A round trip through the first store shows that the person can still change stores. It ends in
  // the second one, so that the deletion below hits the store that is open.
  await openStore(page, "La Loma").click();
  await page.getByRole("complementary").getByRole("button", { name: "La Esquina" }).click();
  await page.getByRole("button", { name: "Agregar Almojábana al carrito" }).waitFor();
  await openBranch(page);

  // openInBranch leaves the owner among the profiles, one step below the administration page.
  await owner.goBack();
  await owner.getByRole("button", { name: "Tiendas y limpieza" }).click();
  await owner.getByRole("listitem", { name: "La Loma" }).getByRole("button", { name: "Eliminar tienda" }).click();
  await owner.getByRole("button", { name: "Sí, confirmar" }).click();
  await page.getByText("La Loma fue eliminada desde otro dispositivo.").waitFor();
  await openStore(page).waitFor();
  await page.getByRole("button", { name: "Agregar Almojábana al carrito" }).waitFor();
});

test("whoever may work in their own store only goes home, and reads what couldn't go up", async ({
  page: owner,
  openDevice,
}) => {
  const { page, device, cloud } = await openInBranch({ owner, openDevice }, "former-member@quorvi.test");
  await page.getByRole("button", { name: "Agregar Arepa de queso al carrito" }).click();
  // The network goes before the sale is made, so the sale can wait only on the device. The
  // permission is then taken away while the device can't hear of it.
  await device.setOffline(true);
  await page.getByRole("button", { name: "Procesar" }).click();
  await page.getByText("Carrito vacío").waitFor();
  await cloud.write("profiles", "cashier", { permissions: ["settings_manage"] });
  await device.setOffline(false);
  await page.getByRole("button", { name: "Agregar Almojábana al carrito" }).waitFor();
  await page.getByText("1 venta de La Loma está solo en este dispositivo.").waitFor();
  // The notice counts the sale as kept on this device, and the cloud must agree that it never
  // arrived.
  expect(await cloud.list("sales")).toEqual([]);

  // With the permission back, the waiting sale goes up, still under the store where it was made.
  await cloud.write("profiles", "cashier", { permissions: MEMBER });
  await page.reload();
  await openBranch(page);
  await expect.poll(() => cloud.list("sales"), ONE_STEP).toMatchObject([{ storeId: "norte" }]);
});

const MEMBER = ["stores_manage_all"];

/** Opens the second store on a phone that the first one has let in, under a profile that works in both. */
async function openInBranch({ owner, openDevice }: Pick<BrowserTools, "openDevice"> & { owner: Page }, email: string) {
  const person = await createOwner(email);
  const cloud = await openOwnerCloud(person);
  const [first] = await cloud.list("stores");
  // A copy of the first store's record, so the second differs only in its id and name.
  await cloud.write("stores", "norte", { ...first, id: "norte", name: "La Loma" });
  // Only the second store has this product, which is how openBranch can tell that the right store
  // is open.
  const product = { id: "arepa", storeId: "norte", name: "Arepa de queso", price: 4_000, stock: 9 };
  await cloud.write("inventory", "arepa", { ...product, updatedAt: new Date().toISOString() });
  await cloud.write("profiles", "cashier", { permissions: MEMBER });

  await signIn(owner, person);
  await owner.getByRole("button", { name: "Administración" }).click();
  await owner.getByRole("button", { name: "Gestión de perfiles" }).click();
  // The order matters: the owner's code comes first, the device asks with it, and the owner
  // accepts once the request is pending.
  const { device, page } = await openStaffDevice(openDevice);
  await askForAccess(page, await createCode(owner));
  await page.getByText("Solicitud pendiente").waitFor();
  await acceptDevice(owner);
  await page.getByRole("button", { name: /Caja 1/ }).click();
  await typePin(page, "1234");
  await openBranch(page);
  return { page, device, cloud };
}

async function openBranch(page: Page): Promise<void> {
  await openStore(page).click();
  await page.getByRole("complementary").getByRole("button", { name: "La Loma" }).click();
  await page.getByRole("button", { name: "Agregar Arepa de queso al carrito" }).waitFor();
}
