/*
 * Renders the dialog with a real sale store and a test shell, and works it through its buttons and
 * its search field. One test guards the link between the search and the chosen product, the other
 * what cancelling leaves behind in the sale.
 */
import { expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { describeRefusedArticles } from "../cart/refusedArticles";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { UnknownCodeDialog } from "./UnknownCodeDialog";

const show = prepareTestPage();

test("a code goes to no product that the search has taken out of sight", () => {
  // Every media query gets the answer that it doesn't match.
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  const activeInventory = ["Agua", "Arroz"].map((name) => ({ id: name, name, price: 2_000 }));
  show(
    <PosSaleProvider sale={createPosSaleStore()} shell={createTestShell({ data: { activeInventory } })}>
      <UnknownCodeDialog code="7701" />
    </PosSaleProvider>,
  );
  const save = findButton("Guardar");
  click(find("li button"));
  expect(save.disabled).toBe(false);
  // Typing drops the choice of "Agua", so saving is blocked until a product is picked again.
  insert(find<HTMLInputElement>("[type=search]"), "arroz");
  expect(save.disabled).toBe(true);
});

test("an article that was left out is named when its sale is charged", () => {
  const sale = createPosSaleStore({ unknownCodes: ["7701"] });
  show(
    <PosSaleProvider sale={sale} shell={createTestShell()}>
      <UnknownCodeDialog code="7701" />
    </PosSaleProvider>,
  );
  click(findButton("Cancelar"));
  expect(sale.getState().unknownCodes).toEqual([]);
  // The refusal was noted without a name, so the code alone stands for the article.
  expect(describeRefusedArticles(sale.getState())).toBe("No entró: 7701.");
});
