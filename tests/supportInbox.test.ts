import type { Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { makers } from "./makers";
import { createOwner } from "./signIn";

const row = (page: Page, text: string) => page.locator("[data-quorvi-chat-thread-row]").filter({ hasText: text });
const said = (page: Page, text: string) => page.locator("[data-quorvi-chat-message-viewport]").getByText(text);
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

async function write(page: Page, text: string): Promise<void> {
  await page.getByPlaceholder("Escribe un mensaje...").fill(text);
  await button(page, "Enviar").click();
}

test("a store writes to support, and a maker answers that store alone, reads on and archives", async ({ openTill }) => {
  const till = await openTill(await createOwner("support-inbox@quorvi.test"), PHONE);
  const neighbour = await openTill(await createOwner("support-neighbour@quorvi.test"), PHONE);
  await askSupport(till, "La impresora no responde");
  await askSupport(neighbour, "¿Cómo cambio el logo?");

  await createOwner(makers.inbox.email);
  const maker = await openTill(makers.inbox);
  await button(maker, "Panel desarrollador").click();
  const openInbox = () =>
    maker
      .getByRole("main")
      .getByRole("button", { name: /^Soporte/ })
      .click();
  await openInbox();
  await row(maker, "La impresora no responde").click();
  await said(maker, "La impresora no responde").waitFor();
  await write(maker, "Apágala y enciéndela");
  await said(till, "Apágala y enciéndela").waitFor();
  // The number in the menu disappears once the answer was read.
  await expect.poll(() => till.getByTitle("Soporte", { exact: true }).getAttribute("aria-describedby")).toBeNull();
  await row(maker, "¿Cómo cambio el logo?").getByText("Sin leer").waitFor({ state: "attached" });
  expect(await said(neighbour, "Apágala y enciéndela").count()).toBe(0);

  await write(till, "Ya imprime, gracias");
  await said(till, "Ya imprime, gracias").waitFor();
  await button(maker, "Cerrar").click();
  await openInbox();
  await row(maker, "Ya imprime, gracias").click();
  await said(maker, "Ya imprime, gracias").waitFor();
  expect(await said(maker, "Apágala y enciéndela").count()).toBe(1);

  await button(maker, "Opciones del chat").click();
  await maker.getByRole("menuitem", { name: "Archivar manualmente" }).click();
  await button(maker, "Archivar").click();
  await row(maker, "Ya imprime, gracias").waitFor({ state: "detached" });
  expect(await row(maker, "¿Cómo cambio el logo?").count()).toBe(1);
});

async function askSupport(till: Page, question: string): Promise<void> {
  await button(till, "Abrir menú").click();
  await button(till, "Soporte").click();
  await row(till, "Soporte").click();
  await write(till, question);
  await said(till, question).waitFor();
}
