import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import { PHONE, test } from "./browserTest";
import { openKit } from "./kitPage";

test("back closes the innermost window, and what was typed beneath stays", async ({ openDevice }) => {
  const page = await openKit(await openDevice(PHONE), "MainButtons", "Windows");
  await button(page, "Formulario").tap();
  const name = page.getByLabel("Nombre del producto");
  await name.fill("Café");
  for (const [field, title] of [
    [/^Categoría/, "Categoría"],
    [/^Vencimiento/, "Vencimiento"],
  ] as const) {
    await page.getByRole("button", { name: field }).tap();
    await dialog(page, title).waitFor();
    await page.goBack();
    await dialog(page, title).waitFor({ state: "detached" });
    expect(await name.inputValue()).toBe("Café");
  }
  await page.goBack();
  await dialog(page, "Nuevo producto").waitFor({ state: "detached" });
  expect(page.url()).toContain("/kit/");
});

test("a form is filled by keyboard alone, and the focus returns to where it was", async ({ openDevice }) => {
  const page = await openKit(await openDevice(), "MainButtons", "Windows");
  await button(page, "Formulario").focus();
  await page.keyboard.press("Enter");
  await dialog(page, "Nuevo producto").waitFor();
  for (let presses = 0; presses < 30; presses++) {
    await page.keyboard.press("Tab");
    expect(await page.evaluate(() => document.activeElement?.closest("[role=dialog]") !== null)).toBe(true);
  }
  await page.getByRole("button", { name: /^Categoría/ }).focus();
  await page.keyboard.press("Enter");
  await dialog(page, "Categoría").waitFor();
  await page.keyboard.press("Escape");
  await dialog(page, "Categoría").waitFor({ state: "detached" });
  expect(await dialog(page, "Nuevo producto").count()).toBe(1);
  await page.keyboard.press("Escape");
  await dialog(page, "Nuevo producto").waitFor({ state: "detached" });
  expect(await button(page, "Formulario").evaluate((element) => element === document.activeElement)).toBe(true);
});

test("with the keyboard open the focused field stays in sight, above it", async ({ openDevice }) => {
  const page = await openKit(await openDevice(PHONE), "MainButtons", "Windows");
  await button(page, "Formulario").tap();
  await page.getByLabel("Referencia").tap();
  await page.setViewportSize({ width: 360, height: 420 });
  await expect.poll(() => bottomOf(page.getByLabel("Referencia"))).toBeLessThanOrEqual(420 - 16);
});

test("a form that lacks something leads to its first missing field, with its name in sight and the reason above the keyboard", async ({
  openDevice,
}) => {
  const page = await openKit(await openDevice(PHONE), "MainButtons", "Windows");
  await button(page, "Formulario").tap();
  await page.getByLabel("Referencia").tap();
  await page.setViewportSize({ width: 360, height: 300 });
  await page.getByLabel("Referencia").press("Enter");
  const name = page.getByLabel("Nombre del producto");
  const field = dialog(page, "Nuevo producto").locator("[data-quorvi-field]", { has: name });
  await expect.poll(() => name.evaluate((element) => element === document.activeElement)).toBe(true);
  expect(await field.getByText("Completa este dato.").count()).toBe(1);
  await expect.poll(() => isInSight(field)).toBe(true);
  await page.keyboard.type("C");
  expect(await field.getByText("Completa este dato.").count()).toBe(0);
});

test("a question that a running action asks can be answered", async ({ openDevice }) => {
  const page = await openKit(await openDevice(), "MainButtons", "Windows");
  await button(page, "Dos preguntas").click();
  await button(dialog(page, "¿Eliminar el producto?"), "Eliminar").click();
  await button(dialog(page, "¿También sus fotos?"), "Eliminar").click();
  await expect.poll(() => page.getByLabel("Respuesta", { exact: true }).textContent()).toBe("eliminado");
});

test("a long notice is read in lines, and not beside its buttons word by word", async ({ openDevice }) => {
  const page = await openKit(await openDevice(PHONE), "Notices");
  await button(page, "Con acción y texto largo").tap();
  const text = await page.getByText(/^Encargo terminado/).boundingBox();
  expect(text?.width).toBeGreaterThan(250);
});

test("with letters twice as large a tick stands in its box, and a conversation's head shows both of its lines", async ({
  openDevice,
}) => {
  const page = await openKit(await openDevice(PHONE), "Choices");
  const largeLetters = { content: "html { font-size: 200% }" };
  await page.addStyleTag(largeLetters);
  const box = page.getByRole("checkbox", { name: "No volver a mostrar" });
  await box.check();
  const [outer, tick] = await Promise.all([box, box.locator("+ svg")].map((part) => part.boundingBox()));
  expect(tick?.y).toBeGreaterThan(outer?.y ?? Number.NaN);

  await page.goto("/kit/index.html?chat");
  await page.addStyleTag(largeLetters);
  await page.locator("[data-quorvi-chat-thread-row]").first().tap();
  const head = page.locator("[data-quorvi-chat-conversation-header]");
  expect(await head.evaluate(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight)).toBe(0);
});

test("a double press saves once", async ({ openDevice }) => {
  const page = await openKit(await openDevice(), "MainButtons", "Windows");
  await button(page.getByRole("region", { name: "Botones" }), "Guardar")
    .first()
    .dblclick();
  expect(await page.getByLabel("Veces guardado", { exact: true }).textContent()).toBe("1");
});

const button = (place: Page | Locator, name: string) => place.getByRole("button", { name, exact: true });
const dialog = (page: Page, name: string) => page.getByRole("dialog", { name });

function bottomOf(element: Locator): Promise<number> {
  return element.evaluate((field) => field.getBoundingClientRect().bottom);
}

/** Returns true when the whole element is visible, whatever scrolls around it. */
function isInSight(element: Locator): Promise<boolean> {
  return element.evaluate(
    (field) =>
      new Promise((tell) => {
        const watch = new IntersectionObserver(([entry]) => {
          watch.disconnect();
          tell(entry?.intersectionRatio === 1);
        });
        watch.observe(field);
      }),
  );
}

test("a freely built section of an online store fits every screen, and changes with it", async ({ openDevice }) => {
  const page = await openKit(await openDevice(), "StoreLayouts");
  const node = (id: string) => page.locator(`[data-premium-layout-render-node="${id}"]`);
  const countColumns = (id: string) =>
    node(id).evaluate((grid) => getComputedStyle(grid).gridTemplateColumns.split(" ").length);
  const readLayout = async () => ({
    overflow: await page.evaluate(() => document.documentElement.scrollWidth - innerWidth),
    cover: await countColumns("portada"),
    reasons: await countColumns("razones"),
    column: await node("mensaje").evaluate((box) => getComputedStyle(box).flexDirection),
    hasNote: await node("nota").isVisible(),
    inset: await node("arriba").evaluate((section) => getComputedStyle(section).paddingTop),
  });
  const same = { overflow: 0, column: "column" };
  for (const { width, ...layout } of [
    { width: 1_440, cover: 2, reasons: 4, hasNote: true, inset: "48px" },
    { width: 820, cover: 2, reasons: 2, hasNote: true, inset: "48px" },
    { width: 360, cover: 1, reasons: 1, hasNote: false, inset: "12px" },
  ]) {
    await page.setViewportSize({ width, height: 800 });
    await expect.poll(readLayout).toEqual({ ...same, ...layout });
  }
});

test("a picture that its owner has turned comes into view as it stays", async ({ openDevice }) => {
  const page = await openKit(await openDevice({ reducedMotion: "no-preference" }), "StoreLayouts");
  const turns = await page.locator("img[data-premium-animation]").evaluate((picture) => {
    // The animation may be over already, so it is started again.
    picture.removeAttribute("data-premium-animation");
    picture.getAnimations();
    picture.setAttribute("data-premium-animation", "fade");
    const [entrance] = picture.getAnimations();
    const readTurn = (atMs: number) => {
      if (entrance) entrance.currentTime = atMs;
      return getComputedStyle(picture).transform;
    };
    return entrance && [readTurn(0), readTurn(420)];
  });
  expect(turns?.[0]).toMatch(/^matrix/);
  expect(turns?.[0]).toBe(turns?.[1]);
});
