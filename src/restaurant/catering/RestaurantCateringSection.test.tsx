/*
 * Drives the catering section and the till's list of due events as a user would, pressing buttons
 * by their name and reading the page. The cloud client is mocked, so the tests can also inspect
 * each request. An answer is queued right before the press that uses it, and each press waits
 * until the page has settled. The default list holds one finished and one confirmed event.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { click, find, findButton, insert, listFaults, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { RestaurantHub } from "../settings/hub/restaurantHub";
import { createEventActivation } from "./activateEvent";
import { DueEvents } from "./DueEvents";
import RestaurantCateringSection from "./RestaurantCateringSection";

/**
 * Vitest lifts `vi.mock` above the imports, so the mocks its factory uses have to be created in
 * `vi.hoisted`, or they would not exist yet when the module is loaded.
 */
const cloud = vi.hoisted(() => ({
  restaurantCateringList: vi.fn(),
  restaurantCateringSave: vi.fn(),
  restaurantCateringUpdateStatus: vi.fn(),
  restaurantCateringActivate: vi.fn(),
}));
vi.mock("../../core/backend/backendClients", () => ({ restaurantClient: cloud }));

const show = prepareTestPage();
const showNotification = vi.fn();
/**
 * "Grande" has no id, so its name serves as its key, and the quote test expects it as `variantId`.
 * "Viejo" is inactive, which leaves "Grande" already chosen as soon as the dish is picked.
 */
const products = [
  {
    id: "ajiaco",
    name: "Ajiaco",
    price: 32_000,
    variants: [{ id: "old", name: "Viejo", active: false }, { name: "Grande" }],
  },
  { id: "pantry", name: "Despensa", componentGroup: true },
] as unknown as InventoryProduct[];
const DAY_MS = 86_400_000;
/**
 * Dates are counted from now, so that the feast lies ahead and the wedding behind on whatever day
 * the tests run.
 */
const inDays = (days: number) => new Date(Date.now() + days * DAY_MS).toISOString();
/**
 * The sums agree: 25 portions at 35.400 make 885.000. The tests that activate it or change its
 * status look at how `revision` travels.
 */
const feast = {
  id: "e1",
  revision: 3,
  eventName: "Grado",
  status: "confirmed",
  serviceAt: inDays(20),
  total: 885_000,
  lines: [{ name: "Ajiaco", quantity: 25, unitPrice: 35_400 }],
  items: [{ productId: "ajiaco", variantId: "Grande", quantity: 25 }],
};

beforeEach(() => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  // Clears the recorded calls, so that `mock.calls[0]` is the first call of the running test and
  // not of an earlier one.
  vi.clearAllMocks();
  const over = { ...feast, id: "e0", eventName: "Boda", status: "completed", serviceAt: inDays(-9) };
  cloud.restaurantCateringList.mockResolvedValue({ events: [over, feast] });
});

/**
 * The hub holds just the fields these tests need, hence the cast. The last step lets the list that
 * is requested on opening arrive before anything is pressed.
 */
async function open(offered = products): Promise<void> {
  const account = { ownerUid: "ana", storeId: "s1", profileId: "p1" };
  show(
    <RestaurantCateringSection
      hub={{ account, products: offered, showNotification, storeName: "El Fogón" } as unknown as RestaurantHub}
    />,
  );
  await settle();
}

/**
 * An empty async `act` lets waiting promises resolve and React apply the updates they cause.
 */
const settle = () => act(async () => {});
const press = async (name: string) => {
  click(findButton(name));
  await settle();
};
/**
 * Reads the titles in document order, including those inside the folded section. Open events
 * therefore come first, although the mocked list begins with the finished one.
 */
const listCards = () => [...document.querySelectorAll("li h4")].map(({ textContent }) => textContent);

test("a quote is sent as it was filled in, and once more under the same name after its answer was lost", async () => {
  await open();
  expect(listCards()).toEqual(["Grado", "Boda"]);
  expect(document.body.textContent).toContain("1 ítem · ");
  expect(find("details").textContent).toContain("Boda");
  await press("Nueva cotización");
  await press("Guardar cotización");
  expect(listFaults()).toEqual(["Completa este dato.", "Elige una opción."]);
  insert(find("#restaurant-catering-event-name"), "Almuerzo");
  await press("Plato o bebida: Selecciona un plato o bebida");
  await press("Ajiaco");
  expect(findButton("Presentación: Grande")).toBeTruthy();
  expect(document.body.textContent).toMatch(/Total de la cotización\$\s32\.000Por persona\$\s3\.200/);

  // This code yields the general message. The activation test uses
  // `functions/failed-precondition`, whose own message reaches the user instead.
  cloud.restaurantCateringSave.mockRejectedValueOnce(Object.assign(new Error("x"), { code: "functions/unavailable" }));
  await press("Guardar cotización");
  expect(showNotification).toHaveBeenLastCalledWith("No fue posible guardar la cotización.", "error");
  // Echoes the request back as a saved event, so the new card shows what was really sent.
  cloud.restaurantCateringSave.mockImplementationOnce(async (request) => ({
    event: { ...request, id: "e2", revision: 1, status: "quoted", lines: [{}], total: 36_000 },
  }));
  await press("Guardar cotización");
  const [[first], [second]] = cloud.restaurantCateringSave.mock.calls as [[object], [object]];
  // Compares the whole requests, `actionId` included, so a fresh id on the second try would fail
  // here.
  expect(second).toEqual(first);
  const { serviceAt, ...request } = second as { serviceAt: string };
  // The default time is one day ahead. It depends on the clock, so it is checked apart from the
  // other fields with two minutes (120,000 ms) to spare.
  expect(Math.abs(Date.parse(serviceAt) - Date.now() - DAY_MS)).toBeLessThan(120_000);
  expect(request).toMatchObject({
    storeId: "s1",
    eventId: "",
    expectedRevision: 0,
    actionId: expect.stringMatching(/^quote_[\w-]{36}$/),
    serviceMode: "pickup",
    guestCount: 10,
    items: [{ productId: "ajiaco", variantId: "Grande", addonIds: [], quantity: 1 }],
  });
  // It is served before the other one.
  expect(listCards()).toEqual(["Almuerzo", "Grado", "Boda"]);
  expect(document.querySelector('[role="dialog"]')).toBeNull();
});

test("whoever edits a confirmed event reads that it is to be confirmed again", async () => {
  await open();
  await press("Editar cotización Grado");
  expect(find('[role="dialog"]').textContent).toContain("Al guardar vuelve a «Cotizado»");
  expect(find<HTMLInputElement>("#restaurant-catering-event-name").value).toBe("Grado");
});

test("an event becomes an order after a question, which stays open where something is missing", async () => {
  await open();
  await press("Crear pedido para Grado");
  const refusal = Object.assign(new Error("Ajiaco está agotado."), { code: "functions/failed-precondition" });
  cloud.restaurantCateringActivate.mockRejectedValueOnce(refusal);
  await press("Crear y enviar pedido");
  expect(showNotification).toHaveBeenLastCalledWith("Ajiaco está agotado.", "error");
  // The revision goes from 3 to 4 in this answer. The completion below must send 4, which shows
  // that the section took over the returned event and not just its status.
  const activated = { ...feast, status: "activated", revision: 4, orderNumber: "R-1" };
  cloud.restaurantCateringActivate.mockResolvedValueOnce({ event: activated, orderNumber: "R-1" });
  await press("Crear y enviar pedido");
  expect(showNotification).toHaveBeenLastCalledWith("Pedido R-1 creado y enviado a caja y cocina.");
  expect(find("li").textContent).toContain("Pedido creado");
  cloud.restaurantCateringUpdateStatus.mockResolvedValueOnce({ event: { ...activated, status: "completed" } });
  await press("Completar evento Grado");
  expect(cloud.restaurantCateringUpdateStatus.mock.calls[0]?.[0]).toMatchObject({
    eventId: "e1",
    expectedRevision: 4,
    status: "completed",
  });
  expect(find("details").textContent).toContain("Grado");
});

// Without dishes the form still opens, but `canSubmit` keeps its button disabled.
test("a restaurant without dishes quotes nothing", async () => {
  await open([]);
  await press("Nueva cotización");
  expect(findButton("Guardar cotización").disabled).toBe(true);
});

test("the till sends an event whose day has come, and its board is read again", async () => {
  const refresh = vi.fn(async () => {});
  const place = { ownerUid: "ana", storeId: "s1", profileId: "p1", userId: "u1", profileName: "Ana" };
  const services = { getPlace: () => place, getVisit: () => "", isOnline: () => true, showNotification };
  // Uses the real activation function, so the press goes all the way to the mocked cloud client,
  // and only the services around it are made up.
  show(<DueEvents events={[feast]} onActivate={createEventActivation(services, refresh)} />);
  await press("Crear pedido para Grado");
  cloud.restaurantCateringActivate.mockResolvedValueOnce({ event: feast, orderNumber: "R-1" });
  await press("Crear y enviar pedido");
  expect(cloud.restaurantCateringActivate.mock.calls[0]?.[0]).toMatchObject({ eventId: "e1", expectedRevision: 3 });
  expect(showNotification).toHaveBeenLastCalledWith("Pedido R-1 creado y enviado a caja y cocina.");
  expect(refresh).toHaveBeenCalledOnce();
});
