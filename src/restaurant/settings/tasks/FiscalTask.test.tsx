/*
 * Tests the fiscal form through the page, by clicking and typing as a user would. A small
 * component keeps the restaurant in state and gives the form a hub with just the two members it
 * uses, so an edit travels through the form into state and back into the next render. The tests
 * then compare the visible text and the stored record.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { readFiscalSettings } from "../fiscalSettings";
import type { RestaurantHub } from "../hub/restaurantHub";
import { FiscalTask } from "./FiscalTask";

const show = prepareTestPage();
let stored: Record<string, unknown>;

function Task({ fiscal }: { fiscal: object }) {
  const [restaurant, setRestaurant] = useState<object>({ fiscal });
  // Set on each render, so after an edit the tests read the newest record, before any cleaning by
  // readFiscalSettings.
  stored = (restaurant as { fiscal: Record<string, unknown> }).fiscal;
  const updateRestaurant = (patch: object) => setRestaurant((before) => ({ ...before, ...patch }));
  return <FiscalTask hub={{ restaurant, updateRestaurant } as unknown as RestaurantHub} />;
}

/**
 * Looks for an input inside a label first, then for one named by aria-label, as the tax rates are.
 */
const findField = (label: string) =>
  [...document.querySelectorAll("label")]
    .find(({ textContent }) => textContent?.startsWith(label))
    ?.querySelector("input") ?? find<HTMLInputElement>(`input[aria-label="${label}"]`);

function type(label: string, text: string): void {
  // The old content is selected first so that the new text replaces it instead of joining it.
  const field = findField(label);
  field.select();
  insert(field, text);
}

test("a document is promised once its provider, its taxes and an adviser's word are there", () => {
  // The form has no field called agreed. It is here to show that an edit keeps stored keys the
  // form does not know.
  show(<Task fiscal={{ documentMode: "electronic_invoice", provider: "Emisor", operationMode: "7", agreed: true }} />);
  const readState = () => find('[role="status"]').textContent;
  expect(readState()).toContain("no afirmará emisión DIAN mientras falten.");
  click(findButton("Agregar"));
  expect(readState()).toContain("Falta");
  click(findField("Configuración revisada con asesor tributario"));
  expect(readState()).toContain("Configuración lista");
  expect(stored).toMatchObject({ agreed: true, advisorValidatedAt: expect.stringMatching(/^\d{4}-/) });
  click(findField("Configuración revisada con asesor tributario"));
  expect(stored).toMatchObject({ advisorValidated: false, advisorValidatedAt: "" });
});

test("a tip and a tax stay within their limits, and no two taxes have one number", () => {
  show(<Task fiscal={{}} />);
  type("Propina sugerida (%)", "12");
  for (let tax = 1; tax <= 3; tax++) click(findButton("Agregar"));
  // With 1 and 3 left, numbering by count would give a second 3. The next one must be 4.
  click(find('[aria-label="Quitar categoría tributaria Categoría fiscal 2"]'));
  click(findButton("Agregar"));
  type("Tarifa tributaria Categoría fiscal 1", "19.5");
  type("Tarifa tributaria Categoría fiscal 3", "150");
  const { suggestedTipPercent, taxCategories } = readFiscalSettings(stored);
  expect(suggestedTipPercent).toBe(10);
  expect(taxCategories.map(({ label, rate }) => [label, rate])).toEqual([
    ["Categoría fiscal 1", 19.5],
    ["Categoría fiscal 3", 100],
    ["Categoría fiscal 4", 0],
  ]);
  // Seventeen more on top of three make 20, where the button must stop.
  for (let tax = 4; tax <= 20; tax++) click(findButton("Agregar"));
  expect(findButton("Agregar").disabled).toBe(true);
});
