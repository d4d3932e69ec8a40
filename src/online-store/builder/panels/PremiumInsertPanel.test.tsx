/*
 * Renders the insert panel on a test page and checks what its search, its cards and its page form
 * report to the caller. The three callbacks are shared mocks that do nothing, so a press changes
 * no document: the page test builds the larger documents itself and renders the panel again with
 * them. Both tests read the result from the marked elements on the page and from the calls that
 * the mocks recorded.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../../store-design/builderDocument";
import { createPremiumBuilderPage } from "../../../store-design/editing/pages";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { PremiumInsertPanel } from "./PremiumInsertPanel";

const show = prepareTestPage();
/**
 * Shared by both tests, whose call counts stay apart because the first one checks inserting and
 * the second one creating and selecting.
 */
const callbacks = { onInsertSection: vi.fn(), onCreatePage: vi.fn(), onSelectPage: vi.fn() };
const shop = normalizePremiumBuilder(undefined, {}, { name: "Luna" });

const open = (builder: PremiumBuilder) => show(<PremiumInsertPanel builder={builder} {...callbacks} />);
const listTypes = (group: string) =>
  [...document.querySelectorAll<HTMLElement>(`[data-premium-builder-insert-${group}] button`)].map(
    ({ dataset }) => dataset.premiumBuilderInsertItem,
  );

test("one search goes through elements and sections, and a press inserts what was found", () => {
  open(shop);
  expect([listTypes("elements").length, listTypes("sections").length]).toEqual([6, 13]);
  const search = find<HTMLInputElement>("[data-premium-builder-insert-search]");
  insert(search, "portada");
  expect([listTypes("elements"), listTypes("sections")]).toEqual([[], ["hero"]]);
  // Selects the former word, so that the next text replaces it instead of being added to it.
  search.select();
  // The accent is there on purpose: "imágen" has to find the element whose label is "Imagen".
  insert(search, "imágen");
  expect([listTypes("elements"), listTypes("sections")]).toEqual([["image"], ["hero", "gallery", "textImage"]]);
  click(find("[data-premium-builder-insert-item=gallery]"));
  expect(callbacks.onInsertSection).toHaveBeenCalledExactlyOnceWith("gallery");
});

test("pages are created by their name until there are eight", () => {
  let builder = shop;
  // Stops at seven pages, one below the limit, so the form still accepts a name.
  while (builder.pages.length < 7) builder = createPremiumBuilderPage(builder, { title: "Más" });
  open(builder);
  const title = find<HTMLInputElement>("[data-premium-builder-new-page-title]");
  insert(title, " Regalos ");
  act(() => title.form?.requestSubmit());
  // The submit before has emptied the field, so this press creates a page with the default name.
  click(findButton("Crear"));
  expect(callbacks.onCreatePage.mock.calls).toEqual([[{ title: "Regalos" }], [{ title: "Nueva pagina" }]]);

  open(createPremiumBuilderPage(builder));
  expect(findButton("Crear").disabled).toBe(true);
  // A disabled button doesn't keep a form from being submitted, so the limit is tried this way
  // too, and the count has to stay at two.
  act(() => title.form?.requestSubmit());
  expect(callbacks.onCreatePage).toHaveBeenCalledTimes(2);
  click(find('[data-premium-builder-insert-page="about"]'));
  expect(callbacks.onSelectPage).toHaveBeenCalledExactlyOnceWith("about");
});
