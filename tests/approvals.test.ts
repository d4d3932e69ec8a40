import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("the owner's administration opens by itself for a cashier who forgot the PIN, and again for one who lacks money", async ({
  openTill,
}) => {
  const ana = await createOwner("approvals@quorvi.test");
  const cloud = await openOwnerCloud(ana);
  await cloud.write("stores", "la-esquina", { cashierMode: true });
  await cloud.write("shifts", "yesterday", {
    ...{ id: "yesterday", storeId: "la-esquina", profileId: "cashier", status: "closed" },
    ...{ endTime: "2026-01-10T20:00:00.000Z", actualCash: 120_000 },
  });
  const [office, till] = await Promise.all([openTill(ana), openTill(ana, PHONE)]);
  await office.getByRole("button", { name: "Ana Torres" }).click();
  await office.getByRole("button", { name: "Administración" }).click();
  await till.getByRole("button", { name: "Caja 1" }).tap();
  await till.getByRole("button", { name: "Olvidé mi PIN" }).tap();

  const requests = office.getByRole("dialog", { name: "Autorizaciones administrativas (1)" });
  await requests.getByLabel("PIN de 4 numeros").fill("2468");
  await requests.getByRole("button", { name: "Aprobar" }).click();
  await office.getByText("Autorizacion aprobada").waitFor();
  await office.goBack();

  await till.getByRole("button", { name: "Caja 1" }).tap();
  const base = till.getByLabel("Base en efectivo");
  // Until the till has heard of the new one, it is refused and typed again.
  const enter = async () => {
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

  await requests.getByText("$\u00a020.000").waitFor();
  await requests.getByRole("button", { name: "Aprobar" }).click();
  await till.getByRole("button", { name: "Iniciar turno autorizado" }).waitFor();
  expect(await cloud.list("finances")).toMatchObject([{ type: "profit", amount: 20_000, profileName: "Caja 1" }]);
});
