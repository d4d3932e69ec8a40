import type { Page } from "playwright-core";
import { ONE_STEP } from "./browserTest";

/** The first publication also uploads the photos of all products. */
const FIRST_PUBLICATION = { timeout: 2 * ONE_STEP.timeout };

/** Publishes the catalog like a shopkeeper. It has to be switched on and never published before. */
export async function publishCatalog(till: Page): Promise<void> {
  await till
    .getByRole("button", { name: /^(Catálogo|Menú digital)$/ })
    .first()
    .click();
  await till.getByRole("button", { name: /^(Publicar( menú)?|Pendiente actualizar|Menú por actualizar)$/ }).click();
  await till.getByText("Al día", { exact: true }).waitFor(FIRST_PUBLICATION);
}
