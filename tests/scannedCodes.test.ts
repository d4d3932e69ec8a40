import type { Page } from "playwright-core";
import { expect } from "vitest";
import { test } from "./browserTest";
import { createOwner, signIn } from "./signIn";

test("a reader at the counter sells by code, and finds a product for a code that nobody knows", async ({ page }) => {
  await signIn(page, await createOwner("reader@quorvi.test"));
  const cart = page.getByRole("list", { name: "Carrito" });
  const scan = (code: string) => typeLikeReader(page, code);
  await page.getByRole("region", { name: "Productos" }).getByRole("listitem").first().waitFor();

  await scan("9521003000015");
  await cart.getByText("Aceite de girasol 900 ml").waitFor();
  expect(await page.getByRole("button", { name: "Recibido / devuelta" }).textContent()).toContain("Abrir");

  await scan("NUEVO-1");
  const question = page.getByRole("dialog", { name: "Producto no encontrado" });
  await question.getByLabel("Asociar a producto existente").fill("agua 600");
  await question.getByRole("button", { name: /^Agua 600 ml/ }).click();
  await question.getByRole("button", { name: "Guardar" }).click();
  await cart.getByText("Código: NUEVO-1").waitFor();
  await question.waitFor({ state: "detached" });
  expect(await page.getByRole("searchbox", { name: "Buscar producto" }).inputValue()).toBe("");

  await page.getByRole("button", { name: "Registro manual" }).click();
  const manual = page.getByRole("dialog", { name: "Registro manual" });
  await manual.getByLabel("Nombre del ítem").fill("empaque de regalo");
  await manual.getByLabel("Venta", { exact: true }).fill("3000");
  await page.keyboard.press("Enter");
  await expect.poll(() => cart.getByRole("listitem").last().textContent()).toContain("Empaque De Regalo");
});

test("a reader's code stays out of the field that somebody left the focus in", async ({ page }) => {
  await signIn(page, await createOwner("left-focus@quorvi.test"));
  await page.getByRole("region", { name: "Productos" }).getByRole("listitem").first().waitFor();
  const scan = () => typeLikeReader(page, "9521003000015");
  const quantity = page.getByLabel("Cantidad de Aceite de girasol 900 ml");
  const customer = page.getByRole("combobox", { name: "Cliente" });
  const shipping = page.getByLabel("Valor del envío");
  await scan();
  await page.getByText("Envío", { exact: true }).click();
  await shipping.fill("8000");
  await scan();
  await customer.fill("Mar");
  await scan();
  await quantity.click();
  await scan();
  await expect
    .poll(() => Promise.all([quantity, customer, shipping].map((field) => field.inputValue())))
    .toEqual(["4", "Mar", "8.000"]);
});

/** The keys carry the times of a reader's, however slowly a busy machine hands them on. */
async function typeLikeReader(page: Page, code: string): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  const startedAt = Date.now();
  const keys = [...code].map((key) => ({ key, text: key }));
  const strokes = [...keys, { key: "Enter", text: "\r" }].flatMap((stroke, index) => {
    const timestamp = (startedAt + index) / 1_000;
    return [
      devTools.send("Input.dispatchKeyEvent", { type: "keyDown", timestamp, ...stroke }),
      devTools.send("Input.dispatchKeyEvent", { type: "keyUp", timestamp, key: stroke.key }),
    ];
  });
  await Promise.all(strokes);
  await devTools.detach();
}
