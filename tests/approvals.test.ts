import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { createOwner } from "./signIn";

test("a cashier who forgot the PIN gets a new one from the administration, which opens by itself", async ({
  openTill,
}) => {
  const ana = await createOwner("approvals@quorvi.test");
  const [office, till] = await Promise.all([openTill(ana), openTill(ana)]);
  await office.getByRole("button", { name: "Administración" }).click();
  await office.getByRole("button", { name: "Autorizaciones administrativas" }).click();
  await office.getByText("Sin autorizaciones pendientes.").waitFor();
  await office.goBack();

  await till.getByTitle("Cambiar perfil operativo").click();
  await till.getByRole("button", { name: "Caja 1" }).click();
  await till.getByRole("button", { name: "Olvidé mi PIN" }).click();
  await till.getByText("Solicitud enviada al administrador").waitFor();

  const requests = office.getByRole("dialog", { name: "Autorizaciones administrativas (1)" });
  await requests.getByLabel("PIN de 4 numeros").fill("2468");
  await requests.getByRole("button", { name: "Aprobar" }).click();
  await office.getByText("Autorizacion aprobada").waitFor();

  await till.getByRole("button", { name: "Caja 1" }).click();
  const cashier = till.getByTitle("Cambiar perfil operativo").filter({ hasText: "Caja 1" });
  // Until the till has heard of the new one, it is refused and typed again.
  const enter = async () => {
    const field = till.getByLabel("Clave del perfil");
    await field.fill("2468", { timeout: 2_000 }).catch(() => {});
    return cashier.isVisible();
  };
  await expect.poll(enter, ONE_STEP).toBe(true);
});
