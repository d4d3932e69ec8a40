import { test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner, openStore, signIn } from "./signIn";
import { acceptDevice, askForAccess, createCode, openStaffDevice, typePin } from "./staffAccess";

test("whoever works in all of the account's stores changes from one to the other on a device of their own", async ({
  page: owner,
  openDevice,
}) => {
  const person = await createOwner("member-stores@quorvi.test");
  const cloud = await openOwnerCloud(person);
  const [first] = await cloud.list("stores");
  await cloud.write("stores", "norte", { ...first, id: "norte", name: "La Loma" });
  const product = { id: "arepa", storeId: "norte", name: "Arepa de queso", price: 4_000, stock: 9 };
  await cloud.write("inventory", "arepa", { ...product, updatedAt: new Date().toISOString() });
  await cloud.write("profiles", "cashier", { permissions: ["settings_manage", "stores_manage_all"] });

  await signIn(owner, person);
  await owner.getByRole("button", { name: "Administración" }).click();
  await owner.getByRole("button", { name: "Gestión de perfiles" }).click();
  const { page } = await openStaffDevice(openDevice);
  await askForAccess(page, await createCode(owner));
  await page.getByText("Solicitud pendiente").waitFor();
  await acceptDevice(owner);
  await page.getByRole("button", { name: /Caja 1/ }).click();
  await typePin(page, "1234");

  await openStore(page).click();
  await page.getByRole("complementary").getByRole("button", { name: "La Loma" }).click();
  await page.getByRole("button", { name: "Agregar Arepa de queso al carrito" }).click();
  await page.getByRole("button", { name: "Procesar" }).click();
  await page.getByText(/^Venta QV-/).waitFor();
  await openStore(page, "La Loma").click();
  await page.getByRole("complementary").getByRole("button", { name: "La Esquina" }).click();
  await page.getByRole("button", { name: "Agregar Almojábana al carrito" }).waitFor();
});
