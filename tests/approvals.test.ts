/*
 * Puts two devices of one owner side by side: the office answers requests while the till waits for
 * the answers. The cloud is seeded with a closed shift and four discount requests before either
 * device opens. Once those four are answered, the till asks for a new PIN and then for a shift
 * with less cash than the last one left, and each approval has to reach it through the cloud
 * before it can go on.
 */
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("requests open by themselves, over what the owner is typing: for a forgotten PIN, and for a till that lacks money", async ({
  openTill,
}) => {
  const ana = await createOwner("approvals@quorvi.test");
  const cloud = await openOwnerCloud(ana);
  await cloud.write("stores", "la-esquina", { cashierMode: true });
  // The cash counted here becomes the base that the till proposes. Typing 100.000 instead leaves
  // 120.000 - 100.000 = 20.000, the profit withdrawal that is asked for and booked at the end.
  await cloud.write("shifts", "yesterday", {
    id: "yesterday",
    storeId: "la-esquina",
    profileId: "cashier",
    status: "closed",
    endTime: "2026-01-10T20:00:00.000Z",
    actualCash: 120_000,
  });
  for (const id of ["first", "second", "third", "fourth"]) {
    const request = { id, storeId: "la-esquina", status: "pending", requestedDiscount: 15, subtotal: 48_000 };
    // Whoever asks can write anything there. The administration opens all the same.
    const customerName = { es: "Eva" };
    await cloud.write("discount_requests", id, { ...request, customerName, date: "2026-01-11T10:00:00.000Z" });
  }
  const [office, till] = await Promise.all([openTill(ana), openTill(ana, PHONE)]);
  await office.getByRole("button", { name: "Ana Torres" }).click();
  await office.getByRole("button", { name: "Administración" }).click();
  // A locator looks up nothing until it is used, so this one serves both later requests. With the
  // count in its name, it matches only while a single request is pending.
  const requests = office.getByRole("dialog", { name: "Autorizaciones administrativas (1)" });
  // After the first press, the next request moves under the pointer. A double click must not answer it, too.
  await office.getByRole("button", { name: "Aprobar 15%" }).first().dblclick();
  await office.getByText("Descuento aprobado").waitFor();
  // Three requests must be left. Had the double click answered two, the last press here would find
  // no button and time out.
  for (const _ of ["second", "third", "fourth"]) await office.getByRole("button", { name: "Rechazar" }).first().click();
  await office.getByText("Sin autorizaciones pendientes.").waitFor();
  await office.goBack();
  await office.getByRole("button", { name: "Gestión de perfiles" }).click();
  await office.getByRole("button", { name: "Editar Caja 1" }).click();
  const name = office.getByRole("dialog", { name: "Editar perfil" }).getByLabel("Nombre");
  // Never saved, so the till still shows Caja 1, and the profit is booked under that name.
  await name.fill("Caja de Rosa");
  await till.getByRole("button", { name: "Caja 1" }).tap();
  await till.getByRole("button", { name: "Olvidé mi PIN" }).tap();

  await requests.getByLabel("PIN de 4 numeros").fill("2468");
  await requests.getByRole("button", { name: "Aprobar" }).click();
  await office.getByText("Autorizacion aprobada").waitFor();
  await office.goBack();
  expect(await name.inputValue()).toBe("Caja de Rosa");

  await till.getByRole("button", { name: "Caja 1" }).tap();
  const base = till.getByLabel("Base en efectivo");
  // The till refuses the new PIN until it has heard of it, so it is typed again.
  const enter = async () => {
    // Once the PIN is accepted, this field is gone. The short limit and the ignored error let that
    // round still reach the check below.
    await till
      .getByLabel("Clave del perfil")
      .fill("2468", { timeout: 2_000 })
      .catch(() => {});
    return base.isVisible();
  };
  await expect.poll(enter, ONE_STEP).toBe(true);
  await expect.poll(() => base.inputValue(), ONE_STEP).toBe("120.000");
  await base.fill("100000");
  await till.getByRole("button", { name: "Iniciar Turno" }).tap();

  await requests.getByText("Se registrará un retiro de ganancias de $\u00a020.000").waitFor();
  await requests.getByRole("button", { name: "Aprobar", exact: true }).click();
  await till.getByRole("button", { name: "Iniciar turno autorizado" }).waitFor();
  // An array in toMatchObject must also have the same length, so a second booking would fail here.
  expect(await cloud.list("finances")).toMatchObject([{ type: "profit", amount: 20_000, profileName: "Caja 1" }]);
});
