import type { Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";

const openChat = async (page: Page, name: string) => {
  await page.getByRole("button", { name }).first().click();
  await page.getByRole("textbox", { name: "Mensaje" }).waitFor();
};
const row = (page: Page, text: string) => page.locator("[data-message-id]").filter({ hasText: text });

test("on a phone somebody writes, finds what was said two weeks ago, and goes back step by step", async ({
  openDevice,
}) => {
  const page = await (await openDevice(PHONE)).newPage();
  await page.goto("/kit/index.html?chat&mensajes=5000");
  await openChat(page, "Equipo de la tienda");
  const root = page.locator("[data-quorvi-chat-root]");
  expect(await root.boundingBox()).toEqual({ x: 0, y: 0, ...PHONE.viewport });

  // The phone's keyboard takes the lower half of the screen. The last message and the field stay above it.
  await page.getByRole("textbox", { name: "Mensaje" }).tap();
  await page.setViewportSize({ width: 360, height: 400 });
  await page.locator("[data-quorvi-chat-keyboard-active=true]").waitFor();
  await expect.poll(() => root.boundingBox(), ONE_STEP).toEqual({ x: 0, y: 0, width: 360, height: 400 });
  await page.getByRole("textbox", { name: "Mensaje" }).fill("¿Quién abre mañana?");
  await page.getByRole("button", { name: "Enviar" }).tap();
  const sent = row(page, "¿Quién abre mañana?");
  await expect.poll(async () => ((await sent.boundingBox())?.y ?? 400) < 330, ONE_STEP).toBe(true);
  await page.setViewportSize(PHONE.viewport);

  await page.getByRole("button", { name: "Opciones del chat" }).tap();
  await page.getByRole("menuitem", { name: "Buscar en chat" }).tap();
  const search = page.getByRole("textbox", { name: "Buscar en este chat" });
  await search.fill("segundo estante");
  await page.getByText("1/500", { exact: true }).waitFor();
  await page.getByRole("button", { name: "Resultado anterior" }).tap();
  await page.getByText("500/500", { exact: true }).waitFor();
  await page.getByRole("button", { name: "Resultado siguiente" }).tap();
  // The found message, which is the second of the conversation, is scrolled to the middle of the screen.
  const second = page.locator("[data-message-id]").nth(1);
  await expect.poll(() => second.innerText(), ONE_STEP).toContain("segundo estante");
  const getHeight = async () => Math.floor(((await second.boundingBox())?.y ?? 0) / 100);
  await expect.poll(getHeight, ONE_STEP).toSatisfy((height) => height > 0 && height < 6);

  await page.goBack();
  await search.waitFor({ state: "detached" });
  await page.goBack();
  await page.getByPlaceholder("Buscar...").waitFor();
  await page.getByText("¿Quién abre mañana?").waitFor();
});

test("a day opens at its first message, and one without messages says so", async ({ openDevice }) => {
  const page = await (await openDevice({ viewport: { width: 1440, height: 900 } })).newPage();
  await page.goto("/kit/index.html?chat");
  const searchToday = async () => {
    await page.getByRole("button", { name: "Opciones del chat" }).click();
    await page.getByRole("menuitem", { name: "Buscar por fecha" }).click();
    await page.getByRole("button", { name: "Buscar", exact: true }).click();
  };
  const dialog = page.getByRole("dialog", { name: "Mensajes del día" });
  await openChat(page, "Eva Ríos");
  await searchToday();
  await page.getByText("No hay mensajes en esta fecha.").waitFor();
  await page.keyboard.press("Escape");
  await dialog.waitFor({ state: "detached" });

  await openChat(page, "Luis Gómez");
  await searchToday();
  await dialog.waitFor({ state: "detached" });
  await page.getByText("Hoy", { exact: true }).waitFor();
});
