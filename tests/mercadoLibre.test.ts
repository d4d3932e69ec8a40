/*
 * Takes one owner through the marketplace's consent page twice, first refusing and then allowing,
 * and checks what the channel page says on return. The refusal has to come first, because the
 * second round needs the connect button to be on offer still.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { createOwner } from "./signIn";

test("an owner connects Mercado Libre and comes back to the channel, whatever they answered there", async ({
  openTill,
}) => {
  const till = await openTill(await createOwner("marketplace@quorvi.test"));
  await till.getByRole("button", { name: "Administración" }).click();
  await till.getByRole("button", { name: "Canales de venta" }).click();
  await till.getByRole("button", { name: /Mercado ?Libre/ }).click();

  await answerMarketplace(till, "Cancelar");
  await till.getByText("Mercado Libre no completo la conexion. Revisa el estado del canal.").waitFor();

  await answerMarketplace(till, "Permitir");
  const connected = till.getByText("Mercado Libre quedo conectado. Quorvi esta verificando la cuenta.");
  await connected.waitFor();
  const disconnect = till.getByRole("button", { name: "Desconectar cuenta" });
  await disconnect.waitFor();

  // The connection must outlast a reload, but its notice must not. count() doesn't wait, so the
  // disconnect button is awaited first; otherwise a page still loading would also give 0.
  await till.reload();
  await disconnect.waitFor();
  expect(await connected.count()).toBe(0);
});

/** Connects the store, and answers the question on the marketplace's own page. */
async function answerMarketplace(till: Page, answer: string): Promise<void> {
  await till.getByRole("button", { name: "Conectar Mercado Libre" }).click();
  await till.getByRole("button", { name: answer }).click();
}
