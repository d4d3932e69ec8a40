/*
 * Shows the parts of a kitchen card together and works them as a cook would, by buttons found
 * through their names. `Card` keeps the order in its state and applies the actions on single lines
 * to it, whereas ticket updates, prints and removals go to mocks and are checked by their
 * arguments or by what the dialog does next. The clock is a fake one that stands still, so a test
 * has to call `rest` before it presses a button that has just changed its meaning.
 */
import { act, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { applyKitchenTicketAction } from "../../kitchen/kitchenActions";
import { normalizeKitchenStations } from "../../kitchen/stations";
import { readRestaurantOrder } from "../../orders/restaurantOrder";
import { type BoardDialog, BoardTime, type BoardView } from "../boardView";
import type { OperationActions } from "../operationsState";
import { CorrectionNote } from "./CorrectionNote";
import { HeldCourses } from "./HeldCourses";
import { KitchenLineContent } from "./KitchenLineContent";
import { LineEditorDialog } from "./LineEditorDialog";
import { PrintOrderDialog } from "./PrintOrderDialog";
import { TicketButtons } from "./TicketButtons";

const NOW = new Date("2026-05-02T19:00:00Z");
/**
 * Counts back from NOW: 22 gives 18:38 UTC on the same day.
 */
const minutesAgo = (minutes: number) => new Date(NOW.getTime() - minutes * 60_000).toISOString();
const show = prepareTestPage();
const onTicketUpdate = vi.fn<OperationActions["onTicketUpdate"]>(async () => true);
const onPrintOrder = vi.fn<OperationActions["onPrintOrder"]>(async () => true);
/**
 * Has no answer of its own, unlike the two mocks above, so a test that confirms a removal has to
 * queue one.
 */
const onRemoveMissingLine = vi.fn<OperationActions["onRemoveMissingLine"]>();

// Sets the clock back to NOW and empties the mocks' lists of calls. Some tests read these by index
// and would otherwise find the calls of an earlier test. The mocks' implementations stay.
beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  vi.clearAllMocks();
});

/**
 * A line as it is stored: `kitchen` takes the fields that the kitchen keeps, `more` those beside
 * them, such as allergens.
 */
const dish = (name: string, kitchen: object = {}, more: object = {}) => ({ name, kitchen, ...more });

/** What the kitchen has of an order's card. Its lines change as they do in the shell, at once. */
function Card({ order: stored, ...changed }: { order: object } & Partial<BoardView>) {
  // Read only once, when the card is first shown; afterwards the order changes through `setOrder`
  // alone. As it passes through `readRestaurantOrder`, a test may leave out the fields that it
  // doesn't care about.
  const [order, setOrder] = useState(() => readRestaurantOrder({ id: "o", ...stored }));
  const [dialog, openDialog] = useState<BoardDialog>();
  // Changes the one line that was pressed, by its index. The updater form makes each press build
  // on the order as the one before left it.
  const onLineUpdate: OperationActions["onLineUpdate"] = async (_order, { lineIndex }, action, options) => {
    const cook = { now: new Date().toISOString(), profileId: "luz", profileName: "Luz" };
    setOrder((current) => applyKitchenTicketAction(current, [lineIndex], action, cook, options));
    return true;
  };
  // `changed` is spread last, so whatever a test passes besides `order` replaces these values. The
  // empty capabilities don't lock the steps: the first test presses "Iniciar" with them.
  const view: BoardView = {
    area: "kitchen",
    stations: normalizeKitchenStations([]),
    stationId: "all",
    capabilities: {},
    advancedOperationsEnabled: true,
    isOnline: true,
    takesPayments: false,
    actions: { onLineUpdate, onTicketUpdate, onPrintOrder, onRemoveMissingLine },
    openDialog,
    ...changed,
  };
  const part = { order, view, isUpdating: false };
  const close = () => openDialog(undefined);
  // The board's time stays at NOW even when `rest` moves the fake clock on, so the minutes shown
  // don't depend on how long a test has rested.
  return (
    <BoardTime value={NOW.getTime()}>
      {order.items.map((line) => (
        <KitchenLineContent key={line.lineIndex} {...part} line={line}>
          {line.name}
        </KitchenLineContent>
      ))}
      <HeldCourses {...part} lines={order.items} />
      <TicketButtons {...part} lines={order.items} />
      {dialog?.name === "line" && <LineEditorDialog {...part} dialog={dialog} onClose={close} />}
      {dialog?.name === "print" && <PrintOrderDialog {...part} dialog={dialog} onClose={close} />}
    </BoardTime>
  );
}

/**
 * The async callback lets `act` wait for the action's promise, so that the page is up to date when
 * the test reads it next.
 */
const press = (name: string) => act(async () => findButton(name).click());
/**
 * One second is more than the 600 ms in which a changed button ignores presses.
 */
const rest = () => act(() => vi.advanceTimersByTimeAsync(1_000));
const listStates = () =>
  [...document.querySelectorAll<HTMLElement>("[data-quorvi-kitchen-line]")].map(
    (line) => line.dataset.quorviKitchenLine,
  );
/**
 * Leaves out the buttons that open a popup, such as each dish's "Más acciones", so that the lists
 * hold only what acts directly.
 */
const listButtons = () =>
  [...document.querySelectorAll("button:not([aria-haspopup])")].map((button) => button.textContent);

// "Iniciar" becomes "Lista" where it stood. The next press comes with no time let pass, so the
// dish stays at "preparing"; the same press after a rest finishes it.
test("one press starts a dish and one finishes it; a hand that trembles does only the first", async () => {
  show(<Card order={{ items: [dish("Ajiaco")] }} />);
  await press("Iniciar");
  await press("Lista");
  expect(listStates()).toEqual(["preparing"]);
  await rest();
  await press("Lista");
  expect(listStates()).toEqual(["ready"]);
  // Nothing to press stands where "Lista" was: a dish that is ready can only be taken back by its menu.
  expect(listButtons()).toEqual(["Imprimir comanda"]);
  await rest();
  await press("Más acciones de Ajiaco");
  await press("Volver a cola");
  expect(listStates()).toEqual(["queued"]);
});

// Queued 22 minutes ago with 15 planned, the dish reads "22 / 15 min" and is late. Until its
// allergy is confirmed, both its own start and the ticket's are held back. Afterwards "Iniciar"
// works without a rest in between.
test("a dish that takes too long says so, and its allergy is confirmed before anybody starts it", async () => {
  const kitchen = { prepMinutes: 15, seatLabel: "3", queuedAt: minutesAgo(22) };
  show(<Card order={{ items: [dish("Ajiaco", kitchen, { allergens: ["Lácteos"] })] }} />);
  const line = find("[data-quorvi-kitchen-line]");
  expect(line.textContent).toMatch(/^Fuera de tiempoAjiacoEn colaCocina · Asiento 3.*22 \/ 15 min/);
  expect(findButton("Iniciar").disabled).toBe(true);
  expect(findButton("Iniciar ticket").title).toBe("Confirma todas las alertas de alergia antes de iniciar.");
  await press("Confirmar alergia");
  expect(findButton("Alergia confirmada").disabled).toBe(true);
  await press("Iniciar");
  expect(listStates()).toEqual(["preparing"]);
});

// Four lines, of which only "Ajiaco" is queued, so only it is passed on to be started. The allergy
// note of "Torta" doesn't block this, as that dish is still held.
test("a ticket is started with what waits in it, whatever is ready, held or missing beside it", async () => {
  const held = { status: "held", courseId: "dessert" };
  const items = [
    dish("Sopa", { status: "ready" }),
    dish("Ajiaco"),
    dish("Torta", held, { allergyNote: "Maní" }),
    dish("Café", { status: "held", courseId: "drink" }),
  ];
  show(<Card order={{ items }} stationId="kitchen" />);
  await press("Iniciar ticket");
  // `slice(1)` drops the order and leaves the concerned lines, the action and the station.
  expect(onTicketUpdate.mock.calls[0]?.slice(1)).toEqual([
    [expect.objectContaining({ name: "Ajiaco" })],
    "start",
    "kitchen",
  ]);
  await press("Disparar Postre");
  const dessert = [expect.objectContaining({ name: "Torta" })];
  // Firing a course passes only its own lines: "Café" is held too, but belongs to another course
  // and stays out.
  expect(onTicketUpdate.mock.calls[1]?.slice(1)).toEqual([dessert, "fire", "kitchen", { courseId: "dessert" }]);
});

// One queued line is enough to offer the start, even beside a dish that is being prepared. "Ticket
// listo" needs all lines at "preparing", and an empty ticket offers neither.
test.each([
  { lines: ["preparing", "preparing"], offers: ["Ticket listo"] },
  { lines: ["preparing", "queued"], offers: ["Iniciar ticket"] },
  { lines: ["preparing", "ready"], offers: [] },
  { lines: [], offers: [] },
])("a ticket with $lines offers $offers", ({ lines, offers }) => {
  show(<Card order={{ items: lines.map((status) => dish("Ajiaco", { status })) }} />);
  // "icket" without its first letter finds both "Iniciar ticket" and "Ticket listo".
  expect(listButtons().filter((name) => name?.includes("icket"))).toEqual(offers);
});

// Seeing the kitchen's board and working at the till don't include the right to `update`. The
// buttons are still shown, but disabled.
test.each([
  ["Iniciar ticket", { status: "queued" }],
  ["Ticket listo", { status: "preparing" }],
  ["Disparar Postre", { status: "held", courseId: "dessert" }],
])("a cashier who doesn't cook can't press %s", (name, kitchen) => {
  show(<Card order={{ items: [dish("Torta", kitchen)] }} capabilities={{ kitchen: true, cashier: true }} />);
  expect(findButton(name).disabled).toBe(true);
});

const reprints = { reprint: true };
const cook = { update: true };
// These orders have no dishes, so no step button mixes into the compared lists. A print count
// without a list of stations counts as printed at the bar, too; with a list, the bar is done only
// if the list covers it, as "all" does. Without the right to reprint, a ticket that is already
// printed offers nothing.
test.each([
  { order: {}, at: "all", capabilities: cook, offers: ["Imprimir comanda"] },
  { order: { printCount: 1 }, at: "bar", capabilities: cook, offers: [] },
  { order: { printCount: 1 }, at: "bar", capabilities: reprints, offers: ["Reimprimir estación"] },
  {
    order: { printCount: 1, printedStations: ["kitchen"] },
    at: "bar",
    capabilities: cook,
    offers: ["Imprimir estación"],
  },
  { order: { printCount: 1, printedStations: ["all"] }, at: "bar", capabilities: cook, offers: [] },
  {
    order: { printCount: 1, lastCorrection: { reason: "Sin pollo" } },
    at: "all",
    capabilities: reprints,
    offers: ["Reimprimir comanda", "Imprimir cambio"],
  },
  { order: { restaurantStatus: "canceled" }, at: "all", capabilities: reprints, offers: ["Imprimir anulación"] },
  { order: { restaurantStatus: "canceled" }, at: "all", capabilities: cook, offers: [] },
])("$order at $at can be printed by $offers", ({ order, at, capabilities, offers }) => {
  show(<Card order={order} stationId={at} capabilities={capabilities} />);
  expect(listButtons()).toEqual(offers);
});

// The order has a correction and the user may reprint, so only the missing paper can keep the
// buttons away. At "all" this holds because the order's one line belongs to the bar.
test.each(["bar", "all"])("a bar that reads its orders from the screen is offered no paper, at %s", (stationId) => {
  const stations = normalizeKitchenStations([{ id: "bar", printEnabled: false }]);
  const order = { items: [dish("Lulada", { stationId: "bar" })], lastCorrection: { reason: "Sin hielo" } };
  show(<Card order={order} stationId={stationId} stations={stations} capabilities={reprints} />);
  // "mprimir" is found in "Imprimir" as well as in "Reimprimir".
  expect(listButtons().filter((name) => name?.includes("mprimir"))).toEqual([]);
});

// The kitchen has printed this order, the bar hasn't, so the bar's print is still an initial one
// and goes out with an empty reason and no dialog. The change starts with the correction's reason;
// two spaces don't count as one, and "Sin papas " is sent without its last space.
test("a first ticket is printed at once, and another one asks why", async () => {
  const lastCorrection = { reason: "Cambió el acompañamiento" };
  show(<Card order={{ printCount: 1, printedStations: ["kitchen"], lastCorrection }} stationId="bar" />);
  await press("Imprimir estación");
  expect(onPrintOrder).toHaveBeenCalledWith(expect.anything(), "bar", "", { printType: "initial" });
  await press("Imprimir cambio");
  const reason = find<HTMLInputElement>("[role=dialog] input");
  expect(reason.value).toBe("Cambió el acompañamiento");
  reason.select();
  insert(reason, "  ");
  expect(findButton("Registrar e imprimir").disabled).toBe(true);
  insert(reason, "Sin papas ");
  await press("Registrar e imprimir");
  expect(onPrintOrder).toHaveBeenLastCalledWith(expect.anything(), "bar", "Sin papas", { printType: "change" });
  expect(document.querySelector("[role=dialog]")).toBeNull();
});

// From 1 to 3 both quantities are told; at 0 the old one says how many no longer go. With equal
// quantities the text names neither number nor product.
test("who cooks reads all that was changed since the ticket", () => {
  const corrections = [
    { lineId: "soup", previousQuantity: 1, nextQuantity: 3 },
    { lineId: "fish", previousQuantity: 2, nextQuantity: 0 },
    { lineId: "cake", previousQuantity: 1, nextQuantity: 1 },
  ].map((change) => ({ productName: change.lineId, reason: "Llegó otro", ...change }));
  show(<CorrectionNote order={readRestaurantOrder({ corrections })} />);
  expect([...document.querySelectorAll("li")].map((change) => change.textContent)).toEqual([
    "Cambio: 3 × soup, eran 1 · Llegó otro",
    "Ya no va: 2 × fish · Llegó otro",
    "Cambio · Llegó otro",
  ]);
});

// Without a reason the confirmation changes nothing, and the dish stays queued.
test("a dish that ran out leaves the order, whoever may correct it says so", async () => {
  show(<Card order={{ items: [dish("Ajiaco")] }} />);
  await press("Más acciones de Ajiaco");
  await press("Faltante");
  await press("Confirmar faltante");
  expect(listStates()).toEqual(["queued"]);
  insert(find<HTMLInputElement>("[role=dialog] input"), "Sin guascas");
  await press("Confirmar faltante");
  expect(find("[data-quorvi-kitchen-line=missing]").textContent).toContain("Faltante: Sin guascas");

  // The first removal fails and the second succeeds: the dialog has to stay open after the one,
  // with the dish still named in it, and close after the other.
  onRemoveMissingLine.mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  await press("Retirar");
  await press("Retirar del pedido");
  expect(find("[role=dialog]").textContent).toContain("1 × Ajiaco");
  await press("Retirar del pedido");
  expect(document.querySelector("[role=dialog]")).toBeNull();
});

// The same missing dish twice, so that only `paid` decides whether the sentence about the money is
// there.
test.each([true, false])(
  "whoever takes a dish off reads that its money is still to be given back, if it is paid: %s",
  async (paid) => {
    show(<Card order={{ items: [dish("Ajiaco", { status: "missing" })], paid }} />);
    await press("Retirar");
    expect(find("[role=dialog]").textContent.includes("retirarlo no devuelve el dinero")).toBe(paid);
  },
);

test("who may neither cook nor correct reads the kitchen's lines, and changes none", () => {
  const items = [dish("Ajiaco"), dish("Sopa", { status: "missing" })];
  show(<Card order={{ items }} capabilities={{ serve: true }} />);
  for (const name of ["Retirar", "Volver a cola"]) expect(listButtons()).not.toContain(name);
  expect(findButton("Iniciar").disabled).toBe(true);
  click(findButton("Más acciones de Ajiaco"));
  // Checked by its attribute: the menu's entry is marked as disabled by `aria-disabled`, whereas
  // "Iniciar" above has the `disabled` property.
  expect(findButton("Faltante").getAttribute("aria-disabled")).toBe("true");
});
