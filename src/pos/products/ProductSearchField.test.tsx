import { act, createRef } from "react";
import { expect, test } from "vitest";
import { find, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { ProductSearchField } from "./ProductSearchField";
import { useProductList } from "./useProductList";

const show = prepareTestPage();

function Search() {
  const { products, search } = useProductList();
  return <ProductSearchField label="Buscar" search={search} found={products} listRef={createRef()} />;
}

test("one product after another is sold from the keyboard", () => {
  const sale = createPosSaleStore();
  const activeInventory = ["Arequipe", "Arroz", "Leche", "Pan blanco", "Pan tajado"].map((name) => ({
    id: name,
    name,
    price: 2_600,
    stock: 5,
    category: name === "Arroz" ? "Granos" : "Lácteos",
  }));
  show(
    <PosSaleProvider sale={sale} shell={createTestShell({ data: { activeInventory } })}>
      <Search />
    </PosSaleProvider>,
  );
  const field = find<HTMLInputElement>("input");
  const pressEnter = () =>
    act(
      () => void field.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true, cancelable: true })),
    );
  act(() => field.focus());
  for (const search of ["arroz", "leche", "lacteos", "pan"]) {
    insert(field, search);
    pressEnter();
  }
  // Of several that are called so, or that only a category names, somebody has to choose.
  expect(sale.getState().cart.map(({ name }) => name)).toEqual(["Arroz", "Leche"]);
});
