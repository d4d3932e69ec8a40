/*
 * Works the campaign editor through its buttons and fields, and checks what reaches the save
 * action or keeps it from being called. Before each test the editor is shown with one stored
 * campaign, "Junio"; some tests show it again with other campaigns, to stand for a change from
 * elsewhere or to add products. A change passes through the question about the catalog, so most
 * tests end by answering it.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { click, find, findButton, insert, prepareTestPage, scan } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import type { PosActions } from "../sale/posShell";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import PromotionCampaignsEditor from "./PromotionCampaignsEditor";
import { normalizePromotionCampaigns } from "./promotionCampaigns";

const show = prepareTestPage();
const save = vi.fn<PosActions["onPromotionCampaignsChange"]>();
const june = { id: "june", name: "Junio" };

// The reset also drops a rejection that an earlier test left unused, and after it saving succeeds
// by default. The storage is emptied because a test counts its entries. Every media query is
// answered with no.
beforeEach(() => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  save.mockReset().mockResolvedValue();
  localStorage.clear();
  showCampaigns([june]);
});

const sale = createPosSaleStore();

/**
 * Not reset between the tests, which is why only its last call is read.
 */
const ask = vi.fn<PosActions["setConfirmDialog"]>();

/**
 * A few fields are enough for a campaign, as the list is normalized first. Called again within a
 * test, it hands new settings to the editor while its dialogs are open.
 */
function showCampaigns(stored: object[], activeInventory: InventoryProduct[] = []): void {
  const settings = { promotionCampaigns: normalizePromotionCampaigns(stored) };
  const actions = { onPromotionCampaignsChange: save, setConfirmDialog: ask };
  const shell = createTestShell({ data: { activeInventory }, settings, actions });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <PromotionCampaignsEditor onClose={() => {}} />
    </PosSaleProvider>,
  );
}

/**
 * Waits for the promise of the save and the render after it. With a plain act, the checks would
 * run before a failure is shown.
 */
const answer = (name: "Ahora no" | "Actualizar") => act(async () => findButton(name).click());

test("nothing changes until somebody has said whether the catalog follows", async () => {
  click(findButton("Pausar campaña"));
  // Dialogs lie on top of each other, and the last close button is the one of the question. Once
  // that is closed, a single dialog is left, the editor's own.
  const closeButtons = document.querySelectorAll<HTMLElement>('[aria-label="Cerrar"]');
  click(closeButtons[closeButtons.length - 1] ?? document.body);
  expect(document.querySelectorAll('[role="dialog"]')).toHaveLength(1);
  expect(save).not.toHaveBeenCalled();

  click(findButton("Pausar campaña"));
  await answer("Ahora no");
  const options = { publishCatalog: false, offersTitle: "Ofertas del día" };
  expect(save).toHaveBeenCalledExactlyOnceWith([expect.objectContaining({ ...june, status: "paused" })], options);
});

test("a campaign that wasn't saved stays in its form, and is the same one at the next try", async () => {
  click(findButton("Crear campaña"));
  insert(find('[placeholder="Ej. Fin de semana"]'), "Julio");
  // Only the next save fails; the one after it succeeds again, as set up before each test.
  save.mockRejectedValueOnce(new Error("Sin conexión a internet."));
  click(findButton("Guardar"));
  await answer("Actualizar");
  expect(find('[role="alert"]').textContent).toBe("Sin conexión a internet.");
  // After the failure one entry is in the storage, and once the second try has succeeded there is
  // none.
  expect(localStorage).toHaveLength(1);

  click(findButton("Guardar"));
  await answer("Actualizar");
  // The new campaign is the second in each list. With another id at the second try, a save that
  // had arrived after all would be followed by a duplicate.
  const [first, second] = save.mock.calls.map(([campaigns]) => campaigns);
  expect(second).toMatchObject([june, { name: "Julio", id: first?.[1]?.id }]);
  expect(document.querySelectorAll('[role="dialog"]')).toHaveLength(1);
  expect(localStorage).toHaveLength(0);
});

test.each(["Pausar campaña", "Editar Junio"])("%s: what another device paused meanwhile stays paused", async (name) => {
  click(findButton(name));
  if (name.startsWith("Editar")) {
    insert(find('[placeholder="Ej. Fin de semana"]'), "!");
    click(findButton("Guardar"));
  }
  // The campaign is paused elsewhere while the question is open. Pausing must not flip it back to
  // active, and an edit of the name must not bring back the status that the form began with.
  showCampaigns([{ ...june, status: "paused" }]);
  await answer("Ahora no");
  expect(save.mock.calls[0]?.[0]).toMatchObject([{ id: "june", status: "paused" }]);
});

test("who sets a price for a product reads which sizes cost more, and saves it after a yes", async () => {
  // The first size has no price of its own and stays out of the warning. The other two cost more
  // than the product's 35,000 and are both expected in it.
  const sizes = [
    { name: "Pequeña", price: "" as const },
    { name: "Mediana", price: 62_000 },
    { name: "Grande", price: 120_000 },
  ];
  const productPrices = [{ productId: "pot", promotionalPrice: 29_000 }];
  const pot = { id: "pot", name: "Matera", price: 35_000, variants: sizes };
  showCampaigns([{ ...june, type: "fixed_price", productPrices }], [pot]);
  click(findButton("Editar Junio"));
  expect(find('[aria-label="Variables que cuestan más"]').textContent).toContain("También se venden a ese precio");
  click(findButton("Guardar"));
  // Two questions come one after the other: the one about the catalog appears only when the one
  // about the sizes has been answered with yes, which running its action does.
  expect(document.body.textContent).not.toContain("Actualizar catálogo");
  const [question] = ask.mock.lastCall ?? [];
  expect(question?.msg).toMatchObject({ props: { sizes: [{ name: "Mediana" }, { name: "Grande", price: 120_000 }] } });
  act(() => void question?.action?.());
  await answer("Ahora no");
  expect(save).toHaveBeenCalledOnce();
});

// A fraction, a number above the range and one below it.
test.each(["7,5", "125", "0"])("nothing is offered at a discount of '%s' percent", (percentage) => {
  click(findButton("Editar Junio"));
  const field = find<HTMLInputElement>('[max="100"]');
  field.select();
  // Typed key by key, as a field may change its text at each one. If the comma were lost, "7,5"
  // would become 75, which is a valid percentage and would pass.
  for (const key of percentage) insert(field, key);
  expect(field.value).toBe(percentage);
  click(findButton("Guardar"));
  expect(find('[role="alert"]').textContent).toBe("Escribe un porcentaje de 1 a 100, sin decimales.");
  expect(document.body.textContent).not.toContain("Actualizar catálogo");
});

test("a code reader finds a campaign's products", () => {
  click(findButton("Crear campaña"));
  click(findButton("Específicos"));
  click(findButton("Seleccionar productos"));
  // The test doesn't put the focus into the search field itself; the code has to get there through
  // the scanner hook.
  scan("7701");
  expect(find<HTMLInputElement>("[type=search]").value).toBe("7701");
});
