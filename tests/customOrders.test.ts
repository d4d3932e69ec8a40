import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("a cake that was ordered with a part paid is baked, finished and paid, and the till sees each step that the kitchen takes", async ({
  openTill,
}) => {
  const owner = await createOwner("custom-orders@quorvi.test");
  const [till, kitchen] = [await openTill(owner), await openTill(owner)];
  await orderCake(till);

  const [ordered, work] = [await findWork(till), await findWork(kitchen)];
  await work.getByText("Sin azúcar").waitFor();
  await work.getByLabel("Llamar a Marta").click();
  await work.getByLabel("Hornear").click();
  await ordered.getByRole("checkbox", { name: "Hornear", checked: true }).waitFor();
  await work.getByRole("button", { name: "En produccion" }).click();
  await ordered.getByRole("button", { name: "Cambiar estado actual: En produccion" }).waitFor();

  await ordered.getByRole("button", { name: "Opciones del encargo" }).click();
  await till.getByRole("menuitem", { name: "Abonar" }).click();
  await till.getByLabel("Valor del abono").fill("28000");
  await till.getByRole("button", { name: "Efectivo" }).click();
  await till.getByRole("menuitemradio", { name: "Tarjeta" }).click();
  await till.getByRole("button", { name: "Registrar abono" }).click();
  await work.getByText("$\u00a020.000").waitFor();

  await work.getByRole("button", { name: "Terminado" }).click();
  await ordered.getByRole("button", { name: "Confirmar pagado" }).click();
  // Whoever paid the last part by card mostly pays this one so, too.
  await till.getByRole("dialog").getByRole("button", { name: "Tarjeta" }).waitFor();
  await till.getByRole("dialog").getByRole("button", { name: "Confirmar pagado" }).click();
  await till.getByText("Pago final confirmado y saldo contabilizado.").waitFor();
  // The finished order disappears from the open ones on both devices.
  await work.waitFor({ state: "detached" });
  await kitchen.getByRole("button", { name: "Completados" }).click();
  await work.getByRole("button", { name: "Cambiar estado actual: Pagado" }).waitFor();
  await work.getByRole("button", { name: "Ver historial de abonos" }).click();
  const payments = kitchen.getByRole("dialog", { name: "Historial de abonos" }).getByRole("listitem");
  await expect
    .poll(() => payments.locator("p:last-child").allTextContents())
    .toEqual(expect.arrayContaining(["$\u00a030.000", "$\u00a028.000", "$\u00a020.000"]));
  const cloud = await openOwnerCloud(owner);
  const listTaken = async () =>
    (await cloud.list("finances")).map(({ amount, paymentMethod }) => [amount, paymentMethod]).sort();
  await expect.poll(listTaken, ONE_STEP).toEqual([
    [20_000, "Tarjeta"],
    [28_000, "Tarjeta"],
    [30_000, undefined],
  ]);
});

/** Orders a cake for 78.000, of which the customer pays 30.000 at once. */
async function orderCake(till: Page): Promise<void> {
  await till.getByLabel("Buscar producto").first().fill("torta");
  await till.getByRole("button", { name: "Agregar Torta de cumpleaños al carrito" }).click();
  await till.getByLabel("Cliente", { exact: true }).fill("Marta");
  await till.getByText("Marta Rincón").click();
  await till.getByRole("button", { name: "Mas acciones de venta" }).click();
  await till.getByRole("switch", { name: "Pedido con abono" }).click();
  const advance = till.getByRole("dialog", { name: "Pedido con abono" });
  await advance.getByLabel("Cuanto abono el cliente").fill("30000");
  await advance.getByRole("button", { name: "Guardar" }).click();
  await till.getByRole("button", { name: "Procesar" }).click();

  const details = till.getByRole("dialog", { name: "Detalles del encargo" });
  await details.getByLabel("Nota del encargo").fill("Sin azúcar");
  await details.getByRole("button", { name: "Agregar tarea" }).click();
  await details.getByPlaceholder("Tarea del encargo").last().fill("Llamar a Marta");
  await details.getByRole("button", { name: "Guardar detalles" }).click();
  await till.getByText("Detalles del encargo guardados localmente.").waitFor();
}

async function findWork(page: Page): Promise<Locator> {
  await page
    .getByRole("complementary")
    .getByRole("button", { name: /^Estado de encargos/ })
    .click();
  const work = page.getByRole("article").filter({ hasText: "Marta Rincón" });
  await work.waitFor();
  return work;
}
