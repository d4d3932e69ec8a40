/*
 * Follows one old sale from a cashier's request to its correction, across three places: the cloud,
 * the office where the owner is signed in, and a staff device. The sale is written straight to the
 * cloud, since the till itself would date it today. The device must be accepted before a profile
 * can be chosen on it, and the request approved before the sale can be edited. At the end the sale
 * has changed in place and still belongs to its own day.
 */
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner, signIn } from "./signIn";
import { acceptDevice, askForAccess, createCode, openStaffDevice, typePin } from "./staffAccess";

test("yesterday's sale is voided by nobody who only manages orders, and changed once the administrators agree", async ({
  page: office,
  openDevice,
}) => {
  const owner = await createOwner("sale-correction@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  // A full day back puts the sale outside today, which the empty list at the end relies on.
  const soldAt = new Date(Date.now() - 24 * 60 * 60_000).toISOString();
  // The item must carry the id of the product in this store's inventory, so it is looked up by
  // name first.
  const water = (await cloud.list("inventory")).find(({ name }) => name === "Agua 600 ml");
  const common = { storeId: "la-esquina", updatedAt: soldAt };
  await cloud.write("sales", "v1", {
    ...common,
    id: "v1",
    orderNumber: "QV-VIEJA",
    date: soldAt,
    createdAt: soldAt,
    total: 6_600,
    subtotal: 6_600,
    paymentMethod: "Efectivo",
    shiftId: "general",
    sellerId: "cashier",
    sellerName: "Caja 1",
    items: [{ id: water?.id ?? "", productId: water?.id ?? "", name: "Agua 600 ml", price: 2_200, quantity: 3 }],
  });
  const { page: till } = await openStaffDevice(openDevice);
  await signIn(office, owner);
  await office.getByRole("button", { name: "Administración" }).click();
  await office.getByRole("button", { name: "Gestión de perfiles" }).click();
  // The office makes the code, the till asks with it, and only a request that is already pending
  // can be accepted.
  await askForAccess(till, await createCode(office));
  await till.getByText("Solicitud pendiente").waitFor();
  await acceptDevice(office);
  await till.getByRole("button", { name: "Caja 1" }).click();
  await typePin(till, "1234");

  await till
    .getByRole("complementary")
    .getByRole("button", { name: /^Pedidos/ })
    .click();
  await till.getByRole("button", { name: "Todos los pedidos" }).click();
  await till.getByRole("article").getByRole("button", { name: "Pedir eliminación" }).click();
  const question = till.getByRole("dialog", { name: "Pedir eliminación" });
  await question.getByLabel("Observación para el administrador").fill("Eran dos botellas");
  // The dialog was opened to ask for a deletion, but the request sent from it is for an edit, and
  // that is what must be logged.
  await question.getByRole("button", { name: "Pedir edición" }).click();
  await till.getByText("Solicitud enviada al administrador").waitFor();
  // Read once, without polling: when the till says that the request was sent, it must already be
  // in the cloud.
  const [asked] = await cloud.list("authorization_logs");
  expect(asked).toMatchObject({ type: "sale_adjustment", requestedAction: "edit", saleId: "v1", status: "pending" });

  await cloud.approveRequests();
  await till.goBack();
  await till.getByRole("complementary").getByRole("button", { name: "Ventas" }).click();
  const openToday = async () => {
    await till.getByRole("button", { name: "Listas" }).click();
    await till.getByRole("menuitem", { name: /^Transacciones de hoy/ }).click();
  };
  await openToday();
  const today = till.getByRole("dialog", { name: "Mis transacciones de hoy" });
  // The approved sale is offered among today's transactions although it was sold yesterday. Once
  // edited, it has to be gone from there.
  await today.getByText("Edición autorizada").waitFor();
  await today.getByRole("button", { name: "Editar en carrito" }).click();
  await till.getByRole("button", { name: "Quitar una unidad de Agua 600 ml" }).click();
  await till.getByRole("button", { name: "Procesar" }).click();
  await till.getByText("Venta QV-VIEJA actualizada sin duplicar pedido.").waitFor();
  const readSale = async () => (await cloud.list("sales")).find(({ id }) => id === "v1");
  // Three bottles at 2.200 were 6.600, and two are 4.400. The sale is found by its old id, so a
  // copy under a new id would not pass.
  await expect.poll(readSale, ONE_STEP).toMatchObject({ total: 4_400, editCount: 1 });
  await openToday();
  await today.getByText("Aún no tienes transacciones registradas hoy.").waitFor();
});
