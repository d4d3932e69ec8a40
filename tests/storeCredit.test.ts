/*
 * Follows a sale in three instalments on two pages of the same owner, the till that sells and an
 * office that watches. One instalment is paid at the till and one at the office without a network,
 * and each payment must show up on both sides. The due dates come from the stored credit, so the
 * test follows the dates that were saved and does not work them out again. Credit is switched on
 * in the store's record before the pages open.
 */
import type { Locator, Page } from "playwright-core";
import { parseIsoDateAtNoon } from "../src/ui/controls/calendarDates";
import { test } from "./browserTest";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner } from "./signIn";

test("what a customer, corrected at the till, buys in instalments: each device tells that one is due, and as soon as it is paid what is left and until when, also without a network", async ({
  openTill,
}) => {
  const owner = await createOwner("store-credit@quorvi.test");
  const cloud = await openOwnerCloud(owner);
  await cloud.write("stores", "la-esquina", { fiadosEnabled: true });
  const [till, office] = [await openTill(owner), await openTill(owner)];
  await chooseCorrectedCustomer(till);
  await sellInInstalments(till);

  const owed = await openDueCredit(office);
  // The office already shows the credit at this point, so its record can be expected in the cloud.
  const [{ reminderDates } = {}] = await cloud.list("layaways");
  const [first = "", second = "", third = ""] = (reminderDates as string[]).map(formatDay);
  await owed.getByText(`Próximo cobro: ${first}`).waitFor();
  // Three bottles at 2,200 come to 6,600. Each instalment takes off 2,200, which leaves 4,400 and
  // then 2,200.
  await owed.getByText(/Saldo\s*\$\s6\.600/).waitFor();

  const credit = await openDueCredit(till);
  await credit.getByRole("button", { name: "Pago Cuota" }).click();
  await till.getByText("Abono registrado").waitFor();
  await owed.getByText(`Próximo cobro: ${second}`).waitFor();
  await owed.getByText(/Saldo\s*\$\s4\.400/).waitFor();

  await office.context().setOffline(true);
  await owed.getByRole("button", { name: "Pago Cuota" }).click();
  await office.getByText("Abono guardado localmente. Se sincronizara al volver la conexion.").waitFor();
  // The office is offline here, so the new date comes from the payment it has just kept on the
  // device itself.
  await owed.getByText(`Próximo cobro: ${third}`).waitFor();
  await office.context().setOffline(false);
  // The till can learn of this payment only once the office is online again and has sent it.
  await credit.getByText(`Próximo cobro: ${third}`).waitFor();
  await credit.getByText(/Saldo\s*\$\s2\.200/).waitFor();
});

/** Chooses the customer and corrects the name without leaving the sale. */
async function chooseCorrectedCustomer(till: Page): Promise<void> {
  await till.getByLabel("Cliente", { exact: true }).fill("Marta");
  await till.getByText("Marta Rincón").click();
  await till.getByRole("button", { name: "Editar cliente" }).click();
  const form = till.getByRole("dialog", { name: "Editar cliente desde caja" });
  await form.getByLabel("Nombre").fill("Marta Rincón de Paz");
  await form.getByRole("button", { name: "Guardar" }).click();
  // The form has to be gone before the sale goes on, as it lies over the till.
  await form.waitFor({ state: "detached" });
}

/** Sells three bottles of water, which are paid monthly from today on. */
async function sellInInstalments(till: Page): Promise<void> {
  const water = till.getByRole("button", { name: "Agregar Agua 600 ml al carrito" });
  for (let bottle = 1; bottle <= 3; bottle++) await water.click();
  await till.getByRole("button", { name: /^Pago/ }).click();
  await till.getByRole("menuitemradio", { name: "Fiado" }).click();
  const terms = till.getByRole("dialog", { name: "Configurar fiado" });
  await terms.getByLabel("# abonos").fill("3");
  await terms.getByRole("button", { name: "Frecuencia de cobro" }).click();
  await till.getByRole("button", { name: "Mensual" }).click();
  await terms.getByRole("button", { name: "Fecha de primer cobro" }).click();
  // The calendar marks the current day. Choosing it makes the first instalment due at once,
  // without which the credit would be missing from the list of today.
  await till.getByRole("dialog", { name: "Fecha de primer cobro" }).locator("[aria-current=date]").click();
  await terms.getByRole("button", { name: "Aplicar fiado" }).click();
  await till.getByRole("button", { name: "Crear Fiado" }).click();
}

/** Opens the credit from the dialog that lists what is due today. */
async function openDueCredit(page: Page): Promise<Locator> {
  const notice = page.getByRole("dialog", { name: "Fiados por cobrar hoy" });
  await notice.getByText("Marta Rincón de Paz").waitFor();
  await notice.getByRole("button", { name: "Ver fiados" }).click();
  // Looks for the corrected name, so it also proves that the credit carries the correction.
  const credit = page.getByRole("article").filter({ hasText: "Marta Rincón de Paz" });
  await credit.waitFor();
  return credit;
}

/**
 * Writes a stored day as the page shows it, in the Colombian format. A day that is missing or
 * cannot be read gives an empty text.
 */
const formatDay = (day: string) => parseIsoDateAtNoon(day)?.toLocaleDateString("es-CO") ?? "";
