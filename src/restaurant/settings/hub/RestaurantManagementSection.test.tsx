/*
 * Drives the restaurant hub the way an owner does, finding entries, boxes and buttons by the words
 * on them, then checks the form's values, the requests to the cloud and the notices shown. The
 * cloud is one shared object of mocks, whose usual answers are set again before each test. A test
 * opens the hub with its own settings, goes through an area to a task, acts, and waits for pending
 * answers before it looks. Several tests hold an answer back or refuse it, to fix what happens
 * when replies come late, get lost or clash with another device.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { prepareSettingsPage } from "../../../admin/settings/testing/settingsPage";
import { click, find, findButton, insert } from "../../../ui/controls/testing/testPage";
import { normalizeRestaurantLocation } from "../location";
import { RestaurantManagementSection } from "./RestaurantManagementSection";

/**
 * Vitest lifts the module mock above the imports, so the object it returns must be lifted as well.
 * As a plain constant it would not exist yet when the mocked module is first loaded.
 */
const cloud = vi.hoisted(() => ({
  restaurantRuntimeCapabilities: vi.fn(),
  restaurantGeoRuntimeCapabilities: vi.fn(),
  restaurantAdminListTables: vi.fn(),
  restaurantAdminSaveTable: vi.fn(),
  restaurantAdminSaveTableLayout: vi.fn(),
  restaurantAdminRotateTableAccess: vi.fn(),
}));
vi.mock("../../../core/backend/backendClients", () => ({ restaurantClient: cloud }));

/**
 * The cast to never fits whatever the helper asks for, so the compiler does not check the props
 * that open passes on. A new required prop has to be added there by hand.
 */
const page = prepareSettingsPage(RestaurantManagementSection as never);
/**
 * One spy serves all tests. It is cleared before each, which is why a test can compare its whole
 * list of calls.
 */
const showNotification = vi.fn();
const restaurant = { enabled: true, operatingModel: "delivery_first", supportedServiceModes: ["delivery"] };
const tables = [{ id: "t1", tableCode: "1" }];

beforeEach(() => {
  // Clearing forgets the calls but keeps the answers that were set. The three answers below are
  // therefore given anew, while a test that saves, moves or replaces something has to set the
  // answer for that itself.
  vi.clearAllMocks();
  const versions = { capabilityVersion: "restaurant-capabilities-v1", pilotVersion: "restaurant-orders-v1" };
  cloud.restaurantRuntimeCapabilities.mockResolvedValue({ verified: true, transactionalOrdering: true, ...versions });
  // The map check is refused throughout, so the delivery tests also show what works without it.
  cloud.restaurantGeoRuntimeCapabilities.mockRejectedValue(new Error("Sin mapa"));
  cloud.restaurantAdminListTables.mockResolvedValue({ tables });
});

/**
 * The settings given here replace the default restaurant as a whole; they are not merged with it.
 * What lies beside the restaurant in the form, such as the pickup switch, goes into store, and
 * props go into changes. The wait at the end lets the first answers of the cloud reach the page.
 */
async function open(settings: object = restaurant, changes = {}, store = {}): Promise<void> {
  const props = {
    account: { ownerUid: "ana", storeId: "S1", profileId: "" },
    isSaved: true,
    catalogId: "fogon",
    products: [],
    showNotification,
    onOpenMenuSettings: () => {},
    renderTableCode: () => null,
    ...changes,
  };
  page.open({ businessType: "restaurant", restaurant: settings, ...store }, props);
  await settle();
}

/**
 * An empty async act runs the promise callbacks that are due and applies the state they set.
 * Without it, a check right after a click would still see the page from before the answer.
 */
const settle = () => act(async () => {});

/**
 * The second search stays inside the dialog because an area and a task may share a name: with
 * "tables" and "tables", a search of the whole page would find the area's entry again.
 */
function openTask(area: string, task: string): void {
  click(find(`[data-restaurant-settings-entry="${area}"]`));
  click(find(`[role="dialog"] [data-restaurant-settings-entry="${task}"]`));
}

/**
 * Compares only the start of a label, since further text may follow the name. The first match
 * wins, so a longer label with the same start would be taken if it stood earlier.
 */
function findBox(label: string): HTMLInputElement {
  const found = [...document.querySelectorAll("label")].find(({ textContent }) => textContent?.startsWith(label));
  return found?.querySelector("input") ?? find<HTMLInputElement>(`No box is called ${label}`);
}

test("the last way to serve stays, and says how orders are paused; any other one can go", async () => {
  const bar = { enabled: true, operatingModel: "bar_nightlife", supportedServiceModes: ["table"] };
  // Pickup is kept beside the restaurant's settings. Left on, it would be a second way to serve,
  // and the table box would not be locked.
  await open(bar, {}, { catalogPickupEnabled: false });
  openTask("service", "model");
  expect(findBox("A mesa").disabled).toBe(true);
  expect(find('[role="dialog"]').textContent).toContain("Es la única modalidad. Para dejar de recibir pedidos");
  click(findBox("Domicilio"));
  // One click on the box writes three things together: the capability, the mode in the list and
  // the switch for delivery orders.
  expect(page.form.restaurant).toMatchObject({
    capabilities: { delivery: true },
    supportedServiceModes: ["table", "delivery"],
    deliveryOrderingEnabled: true,
  });
  // With delivery added, the table is no longer the last way, so the box that was locked a moment
  // ago can be cleared.
  click(findBox("A mesa"));
  expect(page.form.restaurant.supportedServiceModes).toEqual(["delivery"]);
});

test("guests can order and fetch it as long as the menu says so, whatever a restaurant's modes say", async () => {
  // The list of modes leaves pickup out on purpose: the boxes must follow the menu's own switch,
  // which is on here.
  await open({ enabled: true, supportedServiceModes: ["table", "delivery"] });
  openTask("service", "model");
  click(findButton("Personalizar capacidades"));
  expect(document.body.textContent).not.toContain("Estaciones de cocina");
  // The capability, and the box beside the other ways to serve.
  const findPickup = () => {
    const labels = [...document.querySelectorAll("label")].filter((label) => label.textContent?.startsWith("Recoger"));
    return labels.flatMap((label) => label.querySelector("input") ?? []);
  };
  // Puts the stored switch first and the two boxes after it, so that one comparison shows whether
  // all three agree.
  const read = () => [page.form.catalogPickupEnabled, ...findPickup().map(({ checked }) => checked)];
  expect(read()).toEqual([true, true, true]);
  for (const isOn of [false, true]) {
    // The first box turns pickup off and the second turns it on again, which proves that either
    // one moves the same switch and the other follows.
    click(findPickup()[isOn ? 1 : 0] ?? find("No box is called Recoger"));
    expect(read()).toEqual([isOn, isOn, isOn]);
  }
  click(findBox("A mesa"));
  click(findBox("Domicilio"));
  expect(page.form.restaurant.supportedServiceModes).toEqual(["pickup"]);
  // With table and delivery gone, pickup is the last way to serve, and both of its boxes lock.
  expect(findPickup().map(({ disabled }) => disabled)).toEqual([true, true]);
});

test("a restaurant that never chose sells at its counter, and can say that it doesn't", async () => {
  await open({ enabled: true });
  openTask("service", "model");
  click(findButton("Personalizar capacidades"));
  expect(findBox("Servicio en caja").checked).toBe(true);
  click(findBox("Servicio en caja"));
  expect(findBox("Servicio en caja").checked).toBe(false);
  // The refusal has to be stored as false. Leaving the capability out would read as on, as the
  // untouched restaurant above shows.
  expect(page.form.restaurant).toMatchObject({ capabilities: { counterService: false } });
});

test("reservations end with their switch, also where an earlier version hid them and went on taking them", async () => {
  // The two stored values disagree: the capability is off, yet the guest flow itself is on. The
  // box must show what is really in force, or the owner could not end it.
  await open({ enabled: true, capabilities: { guestFlow: false }, guestFlow: { enabled: true, capacityPerSlot: 12 } });
  openTask("service", "model");
  click(findButton("Personalizar capacidades"));
  expect(findBox("Reservas y espera").checked).toBe(true);
  click(findBox("Reservas y espera"));
  expect(findBox("Reservas y espera").checked).toBe(false);
  // Only the switch changes. The capacity of 12 survives being turned off and on, so nobody has to
  // enter it twice.
  expect(page.form.restaurant.guestFlow).toMatchObject({ enabled: false, capacityPerSlot: 12 });
  click(findBox("Reservas y espera"));
  expect(page.form.restaurant.guestFlow).toMatchObject({ enabled: true, capacityPerSlot: 12 });
});

test("a task that ends its own capability stays open for whoever pressed it by mistake", async () => {
  await open({ enabled: true, capabilities: { loyalty: false }, loyalty: { enabled: true } });
  openTask("advanced", "loyalty");
  // After the first round both the capability and the programme are off. The second round finds
  // its box only if the task is still on the screen.
  for (const isOn of [false, true]) {
    click(findBox("Activada"));
    expect(findBox("Activada").checked).toBe(isOn);
  }
});

test("what was typed stands in its field until it is left, and counts within its limits", async () => {
  await open();
  openTask("service", "demand");
  const field = findBox("Preparación normal (min)");
  act(() => field.focus());
  field.select();
  for (const key of "300") insert(field, key);
  expect(field.value).toBe("300");
  // The form takes the limit at once, so 300 counts as 240 while the field still shows 300. The
  // promised time for busy hours is lifted with it, as it may not be shorter than the normal one.
  expect(page.form.restaurant.onlineOrdering).toMatchObject({ normalPrepMinutes: 240, promisedPrepMinutes: 240 });
  act(() => field.blur());
  expect(field.value).toBe("240");
  act(() => field.focus());
  field.select();
  for (const key of "30") insert(field, key);
  // With 30 minutes typed, the busy time is back at 45. The lift to 240 followed from the other
  // field and was not kept as the owner's own choice.
  expect(findBox("Preparación con alta demanda (min)").value).toBe("45");
});

test.each([true, false])(
  "a kitchen is told to wait for its lines unless the cloud has noted that it has them: %s",
  async (isReady) => {
    // Only this stored note differs between the two runs; the capability check gives the same
    // answer in both.
    await open({ ...restaurant, advancedOperationsReady: isReady });
    openTask("kitchen", "stations");
    expect(find('[role="dialog"]').textContent?.includes("Todavía no está disponible")).toBe(!isReady);
  },
);

test("an allergen can follow the comma that was just typed", async () => {
  // The route names a dish, but the list of products is empty. That is why its button below speaks
  // of a dish that is gone.
  await open({ ...restaurant, productKitchenRoutes: [{ productId: "soup" }] });
  openTask("kitchen", "stations");
  click(findButton("Plato que ya no estáCocina · 15 min"));
  const field = findBox("Alérgenos");
  // The comma comes alone, as when typed. A field redrawn from the parsed list would lose it at
  // once, and the next word would run into "maní".
  for (const text of ["maní", ",", " leche"]) insert(field, text);
  expect(field.value).toBe("maní, leche");
  expect(page.form.restaurant.productKitchenRoutes).toMatchObject([{ allergens: ["maní", "leche"] }]);
});

test("a table that is paused ends a reading that is older than it", async () => {
  await open({ enabled: true });
  openTask("tables", "tables");
  // The promise's resolver is kept outside it, so the test decides when the older reading is
  // answered.
  let answerOlder = (_answer: object) => {};
  const older = new Promise<object>((resolve) => {
    answerOlder = resolve;
  });
  cloud.restaurantAdminListTables.mockReturnValue(older);
  click(findButton("Actualizar mesas y códigos QR"));
  expect(findButton("Actualizar mesas y códigos QR").disabled).toBe(true);
  // This answer comes while the reading is still open. The older list knows nothing of the pause,
  // because its table carries no active mark.
  cloud.restaurantAdminSaveTable.mockResolvedValue({ ...tables[0], active: false });
  click(findBox("Mesa activa"));
  await settle();
  // The late list arrives after the pause. If it were still applied, the box would be ticked again
  // although the table is paused in the cloud.
  answerOlder({ tables });
  await settle();
  expect(findBox("Mesa activa").checked).toBe(false);
  // The abandoned reading must also free its button, or the list could not be refreshed again.
  expect(findButton("Actualizar mesas y códigos QR").disabled).toBe(false);
  expect(showNotification.mock.calls).toEqual([["Mesa pausada."]]);
});

test("a table whose answer was lost is sent again as the same one", async () => {
  await open({ enabled: true });
  click(findButton("Agregar otra mesa"));
  insert(find<HTMLInputElement>("#restaurant-table-code"), "7");
  // This code means that no answer came, not that nothing was saved: the table may already exist.
  // The refusal holds for one call, and the next gets the lasting answer set below.
  cloud.restaurantAdminSaveTable.mockRejectedValueOnce(Object.assign(new Error(), { code: "functions/unavailable" }));
  cloud.restaurantAdminSaveTable.mockResolvedValue({ id: "t7", tableCode: "7" });
  cloud.restaurantAdminListTables.mockResolvedValue({ tables: [...tables, { id: "t7", tableCode: "7" }] });
  const send = async () => {
    click(findButton("Crear y generar QR"));
    await settle();
  };
  await send();
  expect(showNotification).toHaveBeenCalledWith("No fue posible guardar la mesa.", "error");
  await send();
  const [[first], [second]] = cloud.restaurantAdminSaveTable.mock.calls as [[object], [object]];
  // The whole request has to be equal, not just the table's code, for the cloud to be able to tell
  // a repeat from a second table.
  expect(second).toEqual(first);
  expect(first).toMatchObject({ tableCode: "7", label: "Mesa 7", isNew: true });
  expect(find("#restaurant-settings-start").textContent).toContain("2 mesas están listas para operar.");
});

test("a code whose replacement got no answer is read anew: none is printed that opens nothing", async () => {
  const renderTableCode = vi.fn((_table: object) => null);
  await open({ enabled: true }, { renderTableCode });
  openTask("tables", "tables");
  click(findButton("Reemplazar QR de Mesa 1"));
  // The old key may already be void in the cloud although the page heard nothing. The list is
  // therefore read again, and it brings the key "new".
  cloud.restaurantAdminRotateTableAccess.mockRejectedValue(
    Object.assign(new Error(), { code: "functions/unavailable" }),
  );
  cloud.restaurantAdminListTables.mockResolvedValue({ tables: [{ ...tables[0], accessKey: "new" }] });
  click(findButton("Invalidar y generar otro"));
  await settle();
  click(findButton("Conservar QR actual"));
  click(findButton("Ver QR de Mesa 1"));
  // The last call counts, since the code may be drawn more than once. The list of notices below
  // also shows that reading again adds no second message.
  expect(renderTableCode.mock.lastCall?.[0]).toMatchObject({ accessKey: "new" });
  expect(showNotification.mock.calls).toEqual([["No fue posible reemplazar el QR.", "error"]]);
});

test("a shop that becomes a restaurant asks for its tables once that is saved", async () => {
  await open({ enabled: true }, { isSaved: false });
  // Until the store is saved as a restaurant, the cloud has no tables for it, so not even a
  // request may go out.
  expect(cloud.restaurantAdminListTables).not.toHaveBeenCalled();
  await open({ enabled: true });
  expect(find("#restaurant-settings-start").textContent).toContain("1 mesa está lista para operar.");
});

test("a table that is made before the others were read stands beside them", async () => {
  // The first reading never ends, so the page does not know table 1 when table 7 is made.
  cloud.restaurantAdminListTables.mockReturnValue(new Promise(() => {}));
  cloud.restaurantAdminSaveTable.mockResolvedValue({ id: "t7", tableCode: "7" });
  await open({ enabled: true });
  click(find('[data-restaurant-settings-entry="tables"]'));
  click(findButton("Nueva mesa"));
  insert(find<HTMLInputElement>("#restaurant-table-code"), "7");
  // Set only after the first reading has begun, which therefore stays open. A count of two can
  // come only from a reading that follows the creation.
  cloud.restaurantAdminListTables.mockResolvedValue({ tables: [...tables, { id: "t7", tableCode: "7" }] });
  click(findButton("Crear y generar QR"));
  await settle();
  expect(find("#restaurant-settings-start").textContent).toContain("2 mesas están listas para operar.");
});

test("a table moves with each arrow key, the cloud hears of its last place, and sees what another device did first", async () => {
  const diningRooms = [{ id: "terrace", label: "Terraza" }];
  cloud.restaurantAdminListTables.mockResolvedValue({ tables: [{ ...tables[0], diningRoomId: "terrace" }] });
  await open({ enabled: true, diningRooms });
  openTask("tables", "floor");
  const findTable = () => find('[role="dialog"] [aria-label^="Mesa 1, 4 personas, libre"]');
  const press = (key: string, shiftKey = false) =>
    act(() => findTable().dispatchEvent(new KeyboardEvent("keydown", { key, shiftKey, bubbles: true })));
  // Outside editing, an arrow key must leave the table at 14%.
  press("ArrowRight");
  expect(findTable().style.left).toBe("14%");

  click(findButton("Editar plano"));
  let answer = (_saved: object) => {};
  const save = cloud.restaurantAdminSaveTableLayout;
  const answered = new Promise((resolve) => {
    answer = resolve;
  });
  // The first save stays unanswered while the other keys are pressed; later saves are answered at
  // once.
  save.mockReturnValueOnce(answered);
  save.mockImplementation(async ({ layout }) => ({ layout, layoutRevision: 5 }));
  // With shift, a press moves by 5: right twice gives 14, 19 and 24, and up takes 18 to 13. The
  // table moves on the screen without waiting for the cloud.
  for (const key of ["ArrowRight", "ArrowRight", "ArrowUp"]) press(key, true);
  expect(findTable().style).toMatchObject({ left: "24%", top: "13%" });
  answer({ layout: { x: 19, y: 18 }, layoutRevision: 4 });
  await settle();
  const sent = save.mock.calls.map(([{ layout, expectedRevision }]) => [layout.x, layout.y, expectedRevision]);
  // Three presses make two saves. The first goes out with revision 0; the place between, 24 and
  // 18, is skipped, and the last one waits for revision 4 and carries it. Sent earlier, it would
  // still name revision 0.
  expect(sent).toEqual([
    [19, 18, 0],
    [24, 13, 4],
  ]);

  save.mockRejectedValue(
    Object.assign(new Error("Alguien más movió Mesa 1."), { code: "functions/failed-precondition" }),
  );
  // The other device's place and its revision 9 replace the refused move, so the next save starts
  // from what the cloud holds.
  const moved = { ...tables[0], diningRoomId: "terrace", layout: { x: 60, y: 60 }, layoutRevision: 9 };
  cloud.restaurantAdminListTables.mockResolvedValue({ tables: [moved] });
  press("ArrowDown");
  await settle();
  expect(findTable().style).toMatchObject({ left: "60%", top: "60%" });
  expect(showNotification.mock.calls).toEqual([["Alguien más movió Mesa 1.", "error"]]);
});

test("what is missing before documents can be issued is said until an adviser has confirmed the rest", async () => {
  const fiscal = { documentMode: "electronic_invoice", provider: "Emisora", operationMode: "P-1", reviewedBy: "Eva" };
  await open({ enabled: true, operatingModel: "full_service", fiscal });
  openTask("advanced", "fiscal");
  const read = () => page.form.restaurant.fiscal as { taxCategories: { label: string; rate: number }[] };
  for (let count = 0; count < 3; count++) click(findButton("Agregar"));
  click(find('[aria-label="Quitar categoría tributaria Categoría fiscal 2"]'));
  click(findButton("Agregar"));
  // A new category is not named by the length of the list: after one of three is removed, that
  // would give a second 3. The next one is 4.
  expect(read().taxCategories.map(({ label }) => label.at(-1))).toEqual(["1", "3", "4"]);
  const rate = find<HTMLInputElement>('[aria-label="Tarifa tributaria Categoría fiscal 1"]');
  act(() => rate.focus());
  rate.select();
  for (const key of "150") insert(rate, key);
  // A rate is a percentage and stops at 100 in the form, even while 150 is being typed.
  expect(read().taxCategories[0]?.rate).toBe(100);

  expect(document.body.textContent).toContain("Quorvi no afirmará emisión DIAN mientras falten.");
  click(findBox("Configuración revisada"));
  expect(document.body.textContent).toContain("Configuración lista para enviar documentos");
  expect(read()).toMatchObject({ reviewedBy: "Eva", advisorValidatedAt: expect.stringMatching(/^20/) });
  click(findBox("Configuración revisada"));
  // Taking the confirmation back also empties its time, so that no old moment stands beside an
  // unconfirmed setup.
  expect(read()).toMatchObject({ advisorValidated: false, advisorValidatedAt: "" });
});

test("a restaurant's place keeps its minus sign, and what lies beyond the map is no place", async () => {
  const refuse = (_: unknown, answer: (failure: object) => void) => answer({ code: 1 });
  // The many decimals are there to be rounded: 4.650000049 is kept as 4.65.
  const answer = { coords: { latitude: 4.650000049, longitude: -74.06, accuracy: 9 } };
  // The first request finds a place and each later one is refused, code 1 being a denied
  // permission. The refusal must leave the place found before as it was.
  const locate = vi
    .fn(refuse)
    .mockImplementationOnce((found: unknown) => (found as (position: object) => void)(answer));
  vi.stubGlobal("navigator", { geolocation: { getCurrentPosition: locate } });
  await open({ enabled: true, location: { address: "Calle 45 # 13-20" } });
  openTask("delivery", "deliveryLocation");
  for (const _ of "ab") {
    click(findButton("Usar GPS"));
    await settle();
  }
  expect(showNotification.mock.calls.map(([text]) => text)).toEqual([
    "Ubicación capturada. Completa la nomenclatura y guarda los cambios.",
    "No fue posible obtener la ubicación. Revisa el permiso del navegador.",
  ]);
  const located = { latitude: 4.65, longitude: -74.06, address: "Calle 45 # 13-20" };
  expect(page.form.restaurant.location).toEqual(located);
  const longitude = findBox("Longitud corregible");
  const write = (text: string) => {
    act(() => longitude.focus());
    longitude.select();
    for (const key of text) insert(longitude, key);
  };
  // Typed key by key, this begins with a lone minus, which is no number yet and still has to stay
  // in the field. The comma counts as a decimal point.
  write("-75,5");
  expect(page.form.restaurant.location).toEqual({ ...located, longitude: -75.5 });
  // The clipboard is attached by hand to a plain event. A pair pasted into the longitude fills
  // both fields.
  const pasted = Object.assign(new Event("paste", { bubbles: true, cancelable: true }), {
    clipboardData: { getData: () => "4.63861, -74.07421" },
  });
  act(() => longitude.dispatchEvent(pasted));
  expect(page.form.restaurant.location).toMatchObject({ latitude: 4.63861, longitude: -74.07421 });
  write("-755");
  expect(find('[role="dialog"]').textContent).toContain("De -180 a 180");
  // The field may show -755 with its warning, but normalizing turns it into null, so it never
  // counts as a place.
  expect(normalizeRestaurantLocation(page.form.restaurant.location)).toMatchObject({ longitude: null });
});

test("an address that is typed while the device still looks for itself stays, also by whoever has left the place meanwhile", async () => {
  let answer = (_position: object) => {};
  // Asking for the position only stores the callback, so the device answers when the test says so.
  vi.stubGlobal("navigator", {
    geolocation: { getCurrentPosition: (found: typeof answer) => (answer = found) },
  });
  await open({ enabled: true });
  openTask("delivery", "deliveryLocation");
  click(findButton("Usar GPS"));
  // Leaving and coming back replaces the form that asked. Its late answer must still be added to
  // the current values; written over a copy from the start of the search, it would erase the
  // address.
  click(findButton("Volver a las opciones"));
  click(find('[role="dialog"] [data-restaurant-settings-entry="deliveryLocation"]'));
  insert(findBox("Dirección / nomenclatura"), "Calle 45 # 13-20");
  await act(async () => answer({ coords: { latitude: 4.65, longitude: -74.06, accuracy: 9 } }));
  const location = { latitude: 4.65, longitude: -74.06, address: "Calle 45 # 13-20" };
  expect(page.form.restaurant.location).toEqual(location);
});

test("a band beyond the farthest delivery and a zone without a place say where they are typed that they do nothing", async () => {
  await open({ enabled: true });
  openTask("delivery", "deliveryPricing");
  // The pricing form is loaded on demand, so the import has to finish before its fields can be
  // found.
  await act(() => vi.dynamicImportSettled());
  const readText = () => find("[data-restaurant-delivery-pricing]").textContent;
  click(findButton("Agregar franja"));
  // No pricing was stored, so the limit of 8 km and three of the four bands are defaults. The
  // added band begins beyond that limit and is told so.
  expect(page.form.restaurant.deliveryPricing).toMatchObject({ maxRadiusKm: 8, bands: { length: 4 } });
  expect(readText()).toContain("No se aplica: la cobertura máxima es de 8 km.");
  click(findButton("Agregar zona"));
  expect(readText()).toContain("Sin Plus Code esta zona no se aplica ni se guarda.");
  const code = find<HTMLInputElement>("[id^=restaurant-zone-plus-code-zone-1]");
  // A short code names a spot only in relation to a known place, and this restaurant has none.
  insert(code, "x2+x2");
  expect(readText()).toContain("Configura primero la ubicación del restaurante para usar un código corto.");
  code.select();
  // A full code needs no such place. It is kept in capitals, without the town behind it.
  insert(code, "67p4c2x2+x2, Bogotá");
  expect(readText()).toContain("Ubicación lista para aplicar el radio.");
  expect(page.form.restaurant.deliveryPricing).toMatchObject({ zones: [{ plusCode: "67P4C2X2+X2" }] });
});
