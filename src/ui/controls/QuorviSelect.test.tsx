import { act } from "react";
import { expect, test, vi } from "vitest";
import { BackLayerProvider } from "../backLayer/BackLayerProvider";
import { QuorviModal } from "../modal/QuorviModal";
import { QuorviNativeSelect, QuorviSelect } from "./QuorviSelect";
import { click, find, findButton, insert, prepareTestPage } from "./testing/testPage";

const show = prepareTestPage();

const DELIVERIES = [
  { value: 5, label: "Envío", description: "Llega mañana" },
  { value: "shop", label: "Recoge", description: "Sin costo de envío" },
  { value: "table", label: "Mesa", blockedMessage: "No hay mesas abiertas." },
  ..."ABCDEF".split(""),
];

function listOptions(): (string | null)[] {
  return [...document.querySelectorAll("li button > span > span:first-child")].map((label) => label.textContent);
}

test("a long list can be searched, and opens whole again", () => {
  show(<QuorviSelect options={DELIVERIES.slice(0, 8)} />);
  click(findButton("Seleccionar opcion"));
  expect(document.querySelector("input")).toBeNull();

  show(<QuorviSelect options={DELIVERIES} />);
  const search = find<HTMLInputElement>("input");
  insert(search, " ENVÍO ");
  expect(listOptions()).toEqual(["Envío", "Recoge"]);
  insert(search, "x");
  expect(find("[role=dialog]").textContent).toContain("No hay opciones que coincidan.");

  click(findButton("Cerrar"));
  click(findButton("Seleccionar opcion"));
  expect(listOptions()).toHaveLength(9);
});

test("a blocked option says why, and another one can still be chosen", () => {
  const choose = vi.fn();
  show(<QuorviSelect value={5} options={DELIVERIES} onChange={choose} modalTitle="Entrega" />);
  click(findButton("Entrega: Envío"));
  expect(find("[aria-pressed=true]").textContent).toContain("Envío");
  click(findButton("Mesa"));
  expect(find("[role=status]").textContent).toBe("No hay mesas abiertas.");
  expect(choose).not.toHaveBeenCalled();
  click(findButton("A"));
  expect(choose).toHaveBeenCalledExactlyOnceWith("A");
  expect(document.querySelector("[role=dialog]")).toBeNull();
});

test("a step back closes the list, and the form beneath stays", async () => {
  show(
    <BackLayerProvider>
      <QuorviModal isOpen onClose={() => {}} title="Producto" backLayerId="form">
        <QuorviSelect options={DELIVERIES} modalTitle="Entrega" />
      </QuorviModal>
    </BackLayerProvider>,
  );
  click(findButton("Entrega"));
  expect(document.querySelectorAll("[role=dialog]")).toHaveLength(2);
  const state = { quorviBackLayer: true, quorviBackLayerStackIds: ["form"] };
  await act(async () => window.dispatchEvent(new PopStateEvent("popstate", { state })));
  expect([...document.querySelectorAll("[role=dialog] h2")].map((title) => title.textContent)).toEqual(["Producto"]);
});

test("a select element's options and handler work unchanged", () => {
  const change = vi.fn();
  show(
    <QuorviNativeSelect aria-label="Talla" name="size" value="m" onChange={({ target }) => change(target)}>
      <option>Ninguna</option>
      <optgroup label="Ropa">
        <option value="m">Mediana {38}</option>
        <option value="l" disabled>
          Grande
        </option>
      </optgroup>
    </QuorviNativeSelect>,
  );
  click(findButton("Talla: Mediana 38"));
  expect(listOptions()).toEqual(["Ninguna", "Mediana 38", "Grande"]);
  click(findButton("Grande"));
  expect(change).not.toHaveBeenCalled();
  click(findButton("Ninguna"));
  expect(change).toHaveBeenCalledExactlyOnceWith({ value: "", name: "size", id: "" });
});
