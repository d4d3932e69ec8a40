import type { BrowserContext, Page } from "playwright-core";
import { expect } from "vitest";
import { ONE_STEP, PHONE, test } from "./browserTest";
import { createFinger } from "./finger";

const MENU = "[data-quorvi-chat-message-context-menu]";
const message = (page: Page, text: string) => page.locator("[data-message-id]").filter({ hasText: text }).last();
const choose = (page: Page, entry: string) => page.locator(MENU).getByRole("menuitem", { name: entry }).click();

async function openChat(device: BrowserContext, person: string, query = ""): Promise<Page> {
  const page = await device.newPage();
  await page.goto(`/kit/index.html?chat${query}`);
  await page.locator("[data-quorvi-chat-thread-row]").filter({ hasText: person }).click();
  return page;
}

test("a conversation of thousands opens at its end, and whoever reads further up keeps their place", async ({
  openDevice,
}) => {
  const page = await openChat(await openDevice(PHONE), "Equipo de la tienda", "&mensajes=5000");
  const list = page.locator("[data-quorvi-chat-message-viewport]");
  const rows = list.locator("[data-message-id]");
  const isInSight = (place: "first" | "last") =>
    rows[place]().evaluate(
      (row) => row.getBoundingClientRect().bottom <= innerHeight && row.getBoundingClientRect().top > 0,
    );
  expect(await isInSight("last")).toBe(true);
  /** Scrolls the list up by 400 pixels several times, and returns how far a visible message has moved each time. */
  const scrollUp = () =>
    list.evaluate(async (box) => {
      const ways = new Set<number>();
      for (let step = 0; step < 40; step++) {
        const row = [...box.querySelectorAll("[data-message-id]")].find((one) => one.getBoundingClientRect().top > 70);
        const top = row?.getBoundingClientRect().top ?? 0;
        box.scrollTop -= 400;
        for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
        ways.add(Math.round((row?.getBoundingClientRect().top ?? 0) - top));
      }
      return [...ways];
    });
  expect(await scrollUp()).toEqual([400]);
  expect(await rows.count()).toBeLessThan(400);

  /** Simulates a message from somebody else. */
  const receive = () => page.evaluate(() => dispatchEvent(new Event("kit-chat-message")));
  const findPlace = () =>
    list.evaluate((box) => {
      const row = [...box.querySelectorAll("[data-message-id]")].find((one) => one.getBoundingClientRect().top > 70);
      return [row?.getAttribute("data-message-id"), Math.round(row?.getBoundingClientRect().top ?? 0)];
    });
  const place = await findPlace();
  await receive();
  await page.getByRole("button", { name: "Ir al final: 1 mensaje nuevo" }).waitFor();
  await receive();
  const toEnd = page.getByRole("button", { name: "Ir al final: 2 mensajes nuevos" });
  await toEnd.waitFor();
  expect(await findPlace()).toEqual(place);
  await toEnd.tap();
  await expect.poll(() => isInSight("last"), ONE_STEP).toBe(true);
  await toEnd.waitFor({ state: "detached" });
  await receive();
  await message(page, "¿Y esto? 5002").waitFor();
  await expect.poll(() => isInSight("last"), ONE_STEP).toBe(true);

  await scrollUp();
  await page.getByPlaceholder("Escribe un mensaje...").fill("Yo abro");
  await page.getByRole("button", { name: "Enviar" }).tap();
  await message(page, "Yo abro").waitFor();
  await expect.poll(() => isInSight("last"), ONE_STEP).toBe(true);
  expect(await page.getByRole("button", { name: "Ir al final" }).count()).toBe(0);

  await page.getByRole("button", { name: "Opciones del chat" }).tap();
  await page.getByRole("menuitem", { name: "Buscar en chat" }).tap();
  await page.getByPlaceholder("Buscar en este chat...").fill("bodega");
  await page.getByRole("button", { name: "Resultado siguiente" }).tap();
  await expect.poll(() => page.getByRole("status").textContent(), ONE_STEP).toMatch(/^2\/\d+$/);
  await expect.poll(() => list.evaluate((box) => box.scrollTop), ONE_STEP).toBeLessThan(-1);
});

test("a finger answers by a swipe to the left, opens the menu by staying, scrolls, and leaves to the right", async ({
  openDevice,
}) => {
  const page = await openChat(await openDevice(PHONE), "Luis Gómez");
  const finger = await createFinger(page);
  const asked = message(page, "¿Puedes venir a la caja");
  const reply = page.getByText("Respondiendo a Luis Gómez");
  await finger.swipe(asked, -50);
  expect(await reply.count()).toBe(0);
  await finger.swipe(asked, -80);
  await reply.waitFor();
  // Uses a click, since browsers take a tap right after a swipe for a part of it.
  await page.getByRole("button", { name: "Quitar respuesta" }).click();

  await finger.swipe(page.getByRole("slider"), -100);
  expect(await reply.count()).toBe(0);
  const list = page.locator("[data-quorvi-chat-message-viewport]");
  await list.evaluate((box) => box.scrollTo(0, 0));
  await finger.pullDown(asked, 150);
  await expect.poll(() => list.evaluate((box) => box.scrollTop), ONE_STEP).toBeLessThan(-50);
  expect(await reply.count()).toBe(0);

  await finger.press(asked);
  await page.locator(MENU).waitFor();
  await finger.lift();
  await choose(page, "Responder");
  await reply.waitFor();

  // The finger can slide from the message to an entry of the menu.
  const seen = page.getByText("Destruida");
  await finger.press(seen);
  await page.locator(MENU).waitFor();
  await finger.moveTo(message(page, "Destruida"), { fromRight: 20 });
  await finger.lift();
  await choose(page, "Responder");
  await reply.waitFor();

  const header = page.locator("[data-quorvi-chat-header-button]");
  await finger.press(header);
  await page.getByPlaceholder("Buscar en este chat...").waitFor();
  await finger.lift();
  await page.getByRole("button", { name: "Cerrar búsqueda" }).click();

  const box = page.getByPlaceholder("Escribe un mensaje...");
  await box.fill("Ya");
  await finger.swipe(seen, 120);
  await box.fill("");
  await finger.swipe(seen, 80);
  expect(await header.isVisible()).toBe(true);
  await finger.swipe(seen, 120);
  await page.locator("[data-quorvi-chat-conversation-open=false]").waitFor();
});

test("a message is reacted to, saved, pinned, edited, sent on, and seen once", async ({ openDevice }) => {
  const page = await openChat(await openDevice({ viewport: { width: 1440, height: 900 } }), "Luis Gómez");
  const open = (text: string) => message(page, text).click({ button: "right" });
  const asked = message(page, "¿Puedes venir a la caja");
  const reactions = asked.getByRole("button", { name: /Reacciones/ });
  for (const count of [1, 0]) {
    await open("¿Puedes venir a la caja");
    await page.getByRole("menuitemradio", { name: "😂" }).click();
    await expect.poll(() => reactions.count(), ONE_STEP).toBe(count);
  }

  await open("¿Puedes venir a la caja");
  await choose(page, "Guardar mensaje");
  await asked.getByRole("img", { name: "Guardado" }).waitFor();
  await page.getByText("Estado de guardado cambiado").waitFor();
  await open("¿Puedes venir a la caja");
  await choose(page, "Anclar mensaje");
  await page.getByText("Mensaje anclado (1/3)").click();
  await page.getByText("Mensaje anclado (2/3)").waitFor();

  // A quick double press changes the speed twice. Elsewhere in the message it would begin a reply.
  const reply = page.getByText("Respondiendo a Luis Gómez");
  await page.getByRole("button", { name: "Velocidad" }).dblclick();
  await page.getByText("2x", { exact: true }).waitFor();
  expect(await reply.count()).toBe(0);
  await asked.getByText("¿Puedes venir a la caja").dblclick();
  await reply.waitFor();
  await page.getByRole("button", { name: "Quitar respuesta" }).click();

  await open("Voy");
  await choose(page, "Editar");
  await page.getByLabel("Editando ultimo mensaje").fill("Ya voy");
  await page.keyboard.press("Enter");
  await message(page, "Ya voy").getByText("editado").waitFor();

  // Uses the keyboard, beginning with the last message.
  await page.getByRole("log", { name: "Mensajes" }).focus();
  for (const key of ["ArrowUp", "ArrowUp", "Enter", "ArrowUp"]) await page.keyboard.press(key);
  await page.locator(MENU).getByRole("menuitem", { name: "Desanclar mensaje", exact: true }).waitFor();
  await page.keyboard.press("Enter");
  await page.getByText("Mensaje anclado (2/2)").waitFor();

  await page.getByRole("button", { name: "Ver foto 1 vez" }).click();
  await page.getByAltText("Pantalla completa").waitFor();
  await page.keyboard.press("Escape");
  await expect.poll(() => page.getByText("Ver foto 1 vez").count(), ONE_STEP).toBe(0);

  await open("Ya voy");
  await choose(page, "Reenviar");
  await page.getByRole("dialog").getByRole("button", { name: "José Peña" }).click();
  await page.locator("[data-quorvi-chat-header-button]").getByText("José Peña").waitFor();
  await message(page, "Ya voy").waitFor();
  expect(await message(page, "Ya voy").getByText("editado").count()).toBe(0);
});

test("a conversation that is chosen again shows its end, however far above somebody reads", async ({ openDevice }) => {
  const page = await openChat(await openDevice({ viewport: { width: 1440, height: 600 } }), "Equipo de la tienda");
  const list = page.locator("[data-quorvi-chat-message-viewport]");
  await list.evaluate((box) => box.scrollTo(0, -900));
  const toEnd = page.getByRole("button", { name: "Ir al final" });
  await toEnd.waitFor();
  await page.locator("[data-quorvi-chat-thread-row]").filter({ hasText: "Equipo de la tienda" }).click();
  await toEnd.waitFor({ state: "detached" });
  await expect.poll(() => list.evaluate((box) => box.scrollTop), ONE_STEP).toBe(0);
});

test("whoever sends a photo to be seen once sees it once as well", async ({ openDevice }) => {
  const page = await openChat(await openDevice(PHONE), "Ana Torres", "&perfil=luis");
  const photos = page.getByRole("button", { name: "Ver foto 1 vez" });
  await expect.poll(() => photos.count(), ONE_STEP).toBe(2);
  await photos.first().tap();
  await page.getByRole("dialog", { name: "Foto" }).getByRole("button", { name: "Cerrar" }).tap();
  await page.getByText("Destruida").waitFor();
  await expect.poll(() => photos.count(), ONE_STEP).toBe(1);
});
