/*
 * Tests the policies section together with its window on a settings page made for tests. The cases
 * type and click as a person would, then compare what is on the screen with the values in
 * `page.form`.
 */
import { act } from "react";
import { expect, test } from "vitest";
import { prepareSettingsPage } from "../../admin/settings/testing/settingsPage";
import { click, find, findButton, insert } from "../../ui/controls/testing/testPage";
import { PoliciesSection } from "./PoliciesSection";

const page = prepareSettingsPage(PoliciesSection);
/**
 * Opens the page with the policies switched on and the title "Cambios". Only the text differs
 * between cases.
 */
const open = (contentHtml: string) =>
  page.open({
    catalogPublishedAt: "2026-03-05T15:00:00.000Z",
    catalogPolicies: { enabled: true, contentHtml, title: "Cambios" },
  });

test("the title is written word by word, and is the usual one where it is deleted", async () => {
  open("");
  click(findButton("Configurar página"));
  // Waits for the window's module inside `act`, so the lazy window is on the page before its field
  // is looked for.
  await act(async () => import("./PoliciesDialog"));
  const field = find<HTMLInputElement>("#catalog-policies-title");
  // The space comes on its own, so the test fails if the field drops it before the next letter
  // arrives.
  insert(field, " ");
  insert(field, "y");
  expect(field.value).toBe("Cambios y");
  field.select();
  insert(field, "", "deleteContentBackward");
  expect(field.value).toBe("");
  // The settings already have the usual title while the field is still empty. The field takes it
  // over only when it is left.
  expect(page.form.catalogPolicies.title).toBe("Políticas de garantía y devolución");
  // React listens for `focusout` to call `onBlur`.
  act(() => field.dispatchEvent(new FocusEvent("focusout", { bubbles: true })));
  expect(field.value).toBe("Políticas de garantía y devolución");
});

// A paragraph with only a space counts as no content. In the other case the tags are gone from the
// line.
test.each([
  { contentHtml: "<p> </p>", line: "Configura el contenido para mostrar el enlace en el catálogo público." },
  { contentHtml: "<p>Treinta <b>días</b></p>", line: "Treinta días" },
])("below the page's address stands what buyers find there: $line", ({ contentHtml, line }) => {
  open(contentHtml);
  expect(document.body.textContent).toContain("https://tienda-sol.quorvi.localhost/politicas");
  expect(document.body.textContent).toContain(line);
  // Switching off hides the line, and switching on again must bring back the same title.
  click(find("[role=switch]"));
  expect(document.body.textContent).not.toContain(line);
  click(find("[role=switch]"));
  expect(page.form.catalogPolicies.title).toBe("Cambios");
});
