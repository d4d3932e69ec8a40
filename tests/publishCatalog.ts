import type { Page } from "playwright-core";
import { ONE_STEP } from "./browserTest";

/** The first publication takes the photos of all products along. */
const FIRST_PUBLICATION = { timeout: 3 * ONE_STEP.timeout };

/** As a shopkeeper does it, of a store whose catalog is switched on and was never published. */
export async function publishCatalog(till: Page): Promise<void> {
  await till
    .getByRole("button", { name: /^(Catálogo|Menú digital)$/ })
    .first()
    .click();
  await till.getByRole("button", { name: /^(Publicar( menú)?|Pendiente actualizar|Menú por actualizar)$/ }).click();
  await till.getByText("Al día", { exact: true }).waitFor(FIRST_PUBLICATION);
}
