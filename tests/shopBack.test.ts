/*
 * Presses "back" at phone size while the page is still busy with a tap, and checks that each press
 * takes back one step, down to the question whether to close the application.
 */
import { PHONE, test } from "./browserTest";
import { createOwner } from "./signIn";
import { slowDown, tapAndGoBack } from "./slowPhone";

test("on a slow phone, each press on back undoes one step in the shop, and none leaves Quorvi unasked", async ({
  openTill,
}) => {
  const page = await openTill(await createOwner("shop-back@quorvi.test"), PHONE);
  const bar = page.getByRole("navigation", { name: "Navegación principal móvil" });
  await bar.getByRole("button", { name: "Inventario" }).tap();
  const trends = page.getByRole("button", { name: "Tendencias" });
  await trends.waitFor();
  await slowDown(page);
  await tapAndGoBack(trends);
  await trends.waitFor();
  // The first press closes the new product, and the second one leaves the inventory.
  await tapAndGoBack(page.getByRole("button", { name: "Nuevo" }), 2);
  const more = page.getByRole("button", { name: "Mas acciones de venta" });
  await tapAndGoBack(more);
  // The locator matches the button while its menu is expanded, so "hidden" means here that the
  // menu is closed, not that the button is gone.
  await page.locator("[aria-expanded=true]").and(more).waitFor({ state: "hidden" });
  await page.goBack();
  await page.getByRole("dialog", { name: "¿Desea cerrar Quorvi?" }).waitFor();
});
