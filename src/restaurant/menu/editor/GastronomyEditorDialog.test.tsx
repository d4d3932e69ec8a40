import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { createDefaultGastronomyProfile, type GastronomyProfile } from "../../../goods/menu/gastronomyProfile";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import type { RestaurantHub } from "../../settings/hub/restaurantHub";
import GastronomyEditorDialog from "./GastronomyEditorDialog";

const cloud = vi.hoisted(() => ({ restaurantGastronomySaveProduct: vi.fn() }));
vi.mock("../../../core/backend/backendClients", () => ({ restaurantClient: cloud }));
vi.mock("../../../local-first/recordCache", () => ({ listCachedStoreScopedRecords: async () => [] }));

const show = prepareTestPage();
const pantry = {
  id: "pantry",
  name: "Despensa",
  componentItems: [
    { id: "beef", name: "Lomo", stock: 3 },
    { id: "egg", name: "Huevos", stock: 30 },
  ],
};
const products = [
  { id: "stew", name: "Sancocho", price: 30_000 },
  { id: "flan", name: "Flan", price: 9_000, restaurantSoldOut: true, variants: [{ name: "Entero", price: 60_000 }] },
  pantry,
];
const showNotification = vi.fn();
const onSaved = vi.fn<(profile: GastronomyProfile) => void>();
const onClose = vi.fn();

beforeEach(async () => {
  vi.clearAllMocks();
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  const account = { ownerUid: "ana", storeId: "s1", profileId: "" };
  const hub = { restaurant: {}, products, account, showNotification } as unknown as RestaurantHub;
  const profile = createDefaultGastronomyProfile("stew");
  show(<GastronomyEditorDialog hub={hub} profile={profile} onSaved={onSaved} onClose={onClose} />);
  await act(async () => {});
});

function findField(label: string): HTMLInputElement {
  const fields = [...document.querySelectorAll("input")];
  const field = fields.find((input) => input.labels?.[0]?.textContent?.startsWith(label));
  return field ?? expect.fail(`No field is called ${label}`);
}

function type(label: string, text: string): void {
  const field = findField(label);
  act(() => field.focus());
  field.select();
  for (const key of text) insert(field, key);
}

const readFigures = () => find("[aria-label='Costo y porciones']").textContent;
const save = () => act(async () => findButton("Guardar receta y menú").click());
const addIngredient = (name: string) => {
  click(findButton("Ingrediente"));
  click(findOption(name));
};
const findOption = (name: string) => {
  const options = [...document.querySelectorAll<HTMLElement>("[aria-pressed]")];
  return options.find(({ textContent }) => textContent?.startsWith(name)) ?? expect.fail(`There is no ${name}`);
};

test("cost and portions follow the recipe while it is typed, key by key", () => {
  expect(readFigures()).toContain("Sin receta activa");
  addIngredient("Lomo");
  type("Cantidad", "0,25");
  expect(findField("Cantidad").value).toBe("0,25");
  type("Costo base", "28.000");
  expect(readFigures()).toBe("Costo real por porción$\u00a07.00012 porciones disponibles");
  type("Rendimiento del lote", "2");
  expect(readFigures()).toBe("Costo real por porción$\u00a03.50024 porciones disponibles");
  click(findField("Agotado / 86"));
  expect(find("[aria-label='Costo y porciones'] .text-warn").textContent).toBe("24 porciones disponibles");
});

test("a recipe that wasn't saved is lost only when somebody says so", async () => {
  addIngredient("Huevos");
  const chooseFlan = () => {
    click(findButton("Plato o bebida: Sancocho"));
    click(findOption("Flan"));
  };
  chooseFlan();
  click(findButton("Seguir editando"));
  expect(document.body.textContent).toContain("Huevos");
  click(findButton("Cerrar"));
  expect(onClose).not.toHaveBeenCalled();
  click(findButton("Seguir editando"));

  cloud.restaurantGastronomySaveProduct.mockRejectedValueOnce(new Error("Sin permiso."));
  await save();
  expect(showNotification).toHaveBeenLastCalledWith("Sin permiso.", "error");
  const network = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  const noAnswer = Object.assign(new Error("No fue posible completar la operacion de pagos."), {
    code: "functions/internal",
  });
  cloud.restaurantGastronomySaveProduct.mockRejectedValueOnce(noAnswer);
  await save();
  const offline = "Sin conexión a internet. Conéctate e inténtalo de nuevo.";
  expect(showNotification).toHaveBeenLastCalledWith(offline, "error");
  network.mockRestore();

  expect(document.body.textContent).not.toContain("Las presentaciones con precio propio");
  chooseFlan();
  await act(async () => findButton("Descartar cambios").click());
  expect(document.body.textContent).toContain("Las presentaciones con precio propio lo conservan.");
  expect(document.body.textContent).toContain("igual en todas sus presentaciones");
  expect(findButton("Plato o bebida: Flan")).toBeTruthy();
  // That it is sold out stands with the product.
  expect(findField("Agotado / 86").checked).toBe(true);
  click(findButton("Cerrar"));
  expect(onClose).toHaveBeenCalledOnce();
});

test("what is saved goes with what was seen, and what is typed meanwhile stays", async () => {
  type("Preparación (min)", "25");
  let answer = (_saved: object) => {};
  cloud.restaurantGastronomySaveProduct.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  await save();
  const [request] = cloud.restaurantGastronomySaveProduct.mock.calls[0] ?? [];
  expect(request).toMatchObject({
    storeId: "s1",
    profile: { productId: "stew", prepMinutes: 25 },
    before: { productId: "stew", prepMinutes: 15 },
  });
  click(findButton("Cerrar"));
  expect(onClose).not.toHaveBeenCalled();
  type("Preparación (min)", "30");
  await act(async () => answer({ profile: request.profile, plateCost: 4_200 }));
  expect(showNotification).toHaveBeenCalledWith("Receta guardada. Costo estimado por porción: $\u00a04.200.");
  expect(onSaved).toHaveBeenCalledWith(expect.objectContaining({ prepMinutes: 25 }));
  expect(findField("Preparación (min)").value).toBe("30");
  click(findButton("Cerrar"));
  expect(onClose).not.toHaveBeenCalled();
});
