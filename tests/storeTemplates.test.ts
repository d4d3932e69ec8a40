/*
 * Tries templates on in the store designer and checks that a change of look never costs the owner
 * the title they wrote. The design is drawn inside a frame, so the results are read there while
 * the buttons are pressed outside it. Two texts tell the looks apart: the announcement belongs to
 * the first template and the "Agendar" link to the second. Waiting for one of them shows which
 * look is on.
 */
import { expect } from "vitest";
import { ONE_STEP, test } from "./browserTest";

test("an owner tries a template on, keeps what they wrote, and gets the last look back", async ({ openDevice }) => {
  const page = await (await openDevice({ viewport: { width: 1440, height: 900 } })).newPage();
  await page.goto("/kit/index.html?disenador=standard&nueva");
  const canvas = page.frameLocator("[data-premium-builder-canvas] iframe");
  const cover = canvas.getByRole("heading", { level: 1 });
  await page.getByLabel("Titulo hero").fill("Pan de cada día");
  await expect.poll(() => cover.textContent(), ONE_STEP).toBe("Pan de cada día");

  const announcement = canvas.getByText("Productos seleccionados con atencion personalizada");
  await page.getByRole("button", { name: /^Natural y belleza/ }).click();
  await announcement.waitFor();
  expect(await cover.textContent()).toBe("Pan de cada día");

  await page.getByRole("button", { name: "Pro", exact: true }).click();
  await page.getByRole("button", { name: "Plantillas" }).click();
  await page.locator('[data-premium-builder-template-card="estudio_agenda"]').getByRole("button").click();
  const booking = canvas.getByRole("link", { name: "Agendar" }).first();
  await booking.waitFor();
  // While a template is previewed, "Guardar" is disabled, since something else would be saved.
  expect(await page.getByRole("button", { name: "Guardar", exact: true }).isDisabled()).toBe(true);
  // Cancelling a preview must bring back the look that was applied before it, not the one the
  // store began with.
  await page.getByRole("button", { name: "Cancelar" }).click();
  await announcement.waitFor();

  await page.locator('[data-premium-builder-template-card="estudio_agenda"]').getByRole("button").click();
  await page.getByRole("button", { name: "Aplicar plantilla" }).click();
  await booking.waitFor();
  expect(await cover.textContent()).toBe("Pan de cada día");
  // Applying a template counts as one step, so a single undo restores the whole look before it.
  await page.getByRole("button", { name: "Deshacer" }).click();
  await announcement.waitFor();
});
