/*
 * Takes a page through the first run of the app, from signing in to pressing save on a dish with a
 * cost and a price. The steps follow the screens in their order, so none can be moved or left out.
 */
import type { Page } from "playwright-core";
import { type Person, signIn } from "./signIn";

/** Creates a restaurant with its first dish, beginning at the sign-in page. Ends on the page of the menu. */
export async function openNewRestaurant(page: Page, owner: Person, dishName: string): Promise<void> {
  await signIn(page, owner);
  await page.getByLabel("Nombre del local").fill("La Brasa");
  await page.getByLabel("Nombre del administrador").fill("Rosa");
  await page.getByRole("button", { name: "Comenzar" }).click();
  await page.getByRole("button", { name: /Restaurante/ }).click();
  await page.getByRole("button", { name: "Continuar" }).click();
  await page.getByRole("button", { name: "Preparar mi negocio" }).click();
  await page.getByRole("button", { name: "Entendido" }).click();

  await page.getByRole("button", { name: "Menú", exact: true }).first().click();
  await page.getByRole("dialog", { name: "Bienvenido a tu menú" }).getByText("Entendido").click();
  await page.getByRole("button", { name: "Nuevo plato o bebida" }).click();
  await page.getByRole("button", { name: /Cuadrada/ }).click();
  await page.getByLabel(/^Nombre del plato/).fill(dishName);
  await page.getByLabel(/^Costo/).fill("9000");
  await page.getByLabel(/^Precio/).fill("22000");
  // Returns once the button is pressed. A caller that needs the stored dish has to wait for a sign
  // of it.
  await page.getByRole("button", { name: /^Guardar/ }).click();
}
