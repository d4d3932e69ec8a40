/*
 * Renders the whole menu section with a made-up restaurant and a mocked cloud. The first test
 * reads the dish cards and takes back a sold-out mark, and the second sends waste three times to
 * compare the ids. Both share one hub whose data doesn't change, so a pressed mark shows in the
 * calls and not on the cards.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { RestaurantHub } from "../settings/hub/restaurantHub";
import { RestaurantGastronomySection } from "./RestaurantGastronomySection";

/**
 * Vitest lifts `vi.mock` above the imports, so the object its factory returns has to be created
 * just as early.
 */
const cloud = vi.hoisted(() => ({ restaurantGastronomyRecordWaste: vi.fn() }));
vi.mock("../../core/backend/backendClients", () => ({ restaurantClient: cloud }));

const show = prepareTestPage();
/**
 * Three units of beef, with one used in each stew, give the three possible portions expected
 * below.
 */
const pantry = { id: "pantry", name: "Despensa", componentItems: [{ id: "beef", name: "Lomo", stock: 3 }] };
/**
 * The flan has no profile and is marked by hand. It therefore costs its own 2,000 and also makes
 * the lunch that contains it unavailable.
 */
const products = [
  { id: "stew", name: "Sancocho" },
  { id: "flan", name: "Flan", cost: 2_000, restaurantSoldOut: true },
  { id: "lunch", name: "Almuerzo" },
  pantry,
];
const ingredients = [{ groupId: "pantry", componentId: "beef", quantity: 1, unitCost: 8_000 }];
/**
 * No product has the id "soup", so its profile shows up as a withdrawn dish.
 */
const restaurant = {
  productGastronomyProfiles: [
    { productId: "stew", recipe: { enabled: true, ingredients } },
    { productId: "lunch", comboItems: [{ productId: "stew" }, { productId: "flan" }] },
    { productId: "soup", enabled: false },
  ],
};
const markDish = vi.fn(async () => true);
const showNotification = vi.fn();
const account = { ownerUid: "ana", storeId: "s1", profileId: "" };
const hub = { restaurant, products, account, markDish, showNotification } as unknown as RestaurantHub;

/**
 * Awaiting the async `act` lets the answer of the cloud settle, so that the form is free again
 * before the next press.
 */
const press = (name: string) => act(async () => findButton(name).click());

test("each dish says what it costs, how many there are and why there are none, and is marked with one tap", async () => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  show(<RestaurantGastronomySection hub={hub} />);
  const cards = [...document.querySelectorAll("li")].map((card) => card.textContent?.replaceAll("\u00a0", ""));
  // The lunch costs the stew's 8,000 plus the flan's 2,000. Dishes with a profile come first, in
  // the order of the profiles, then the flan without one; the pantry is no dish and gets no card.
  expect(cards).toEqual([
    expect.stringMatching(/^Sancocho3 porciones posiblesCosto estimado: \$8.000/),
    expect.stringMatching(/^AlmuerzoFalta un plato del comboCosto estimado: \$10.000/),
    expect.stringMatching(/^Plato o bebida retiradoOculto del menú del restaurante/),
    expect.stringMatching(/^FlanAgotado\/86 manualCosto estimado: \$2.000/),
  ]);
  const reactivate = find("[aria-label='Reactivar: Flan']");
  await act(async () => reactivate.click());
  expect(markDish).toHaveBeenCalledWith("flan", false);
});

test("what was thrown away keeps its name until the cloud has it, however often it is sent", async () => {
  show(<RestaurantGastronomySection hub={hub} />);
  click(find("[aria-label='Registrar merma o desperdicio'] button"));
  click(findButton("Ingrediente"));
  click(find("[aria-pressed]"));
  const type = (quantity: string) => insert(find("[placeholder='Cantidad']"), quantity);
  type("2");
  // The first attempt fails and leaves the form as it was, so the second press repeats it. The
  // second succeeds and empties the form, which is why a quantity is typed again before the third.
  cloud.restaurantGastronomyRecordWaste.mockRejectedValueOnce(new Error("Sin respuesta")).mockResolvedValue({});
  await press("Registrar");
  await press("Registrar");
  type("1");
  await press("Registrar");
  const sent = cloud.restaurantGastronomyRecordWaste.mock.calls.map(([waste]) => waste);
  expect(sent).toMatchObject([{ quantity: 2, componentId: "beef" }, { quantity: 2 }, { quantity: 1 }]);
  const [first, again, next] = sent.map(({ idempotencyKey }) => idempotencyKey);
  // The same id is what lets a repeated sending be recognised as one waste.
  expect(again).toBe(first);
  expect(next).not.toBe(first);
});
