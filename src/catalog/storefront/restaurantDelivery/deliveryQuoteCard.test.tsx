/*
 * Exercises the delivery quote card as a guest would: the tests render it, type, press buttons,
 * and then check the visible text and the last selection that it reported. The address search and
 * the price request are replaced by functions that each test can override, while settings pass
 * through the same normalizers that the program uses. Tests about expiry and opening hours control
 * the clock.
 */
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { toLocalMinute } from "../../../core/rules/dateTexts";
import type { DeliveryQuoteSelection } from "../../../restaurant/delivery/deliveryQuote";
import { normalizeRestaurantDeliveryPricing } from "../../../restaurant/settings/deliveryPricing";
import { normalizeRestaurantDemandControl } from "../../../restaurant/settings/demandControl";
import { normalizeRestaurantLocation } from "../../../restaurant/settings/location";
import { readOrderingHours } from "../../../restaurant/settings/orderingHours";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { RestaurantDeliveryLocationQuote } from "./RestaurantDeliveryLocationQuote";
import type { DeliveryQuoteProps } from "./useDeliveryQuote";

const show = prepareTestPage();
// Restoring the clock here, not at the end of a test, keeps a fixed date from reaching the next
// test even when an assertion fails.
afterEach(() => vi.useRealTimers());
/**
 * The restaurant in open() has the same longitude and latitude 4.65, so this point lies 0.01
 * degrees north of it, roughly 1.1 km away.
 */
const nearby = { latitude: 4.66, longitude: -74.06 };
/**
 * The total is the subtotal of 20,000 from open() plus the fee of 5,000. Without an expiresAt, the
 * hook sets no timer that would remove this price.
 */
const binding = { coverageStatus: "covered", authoritative: true, quoteId: "q1", deliveryFee: 5_000, total: 25_000 };

/**
 * Renders the card with defaults that a test can override. The returned read gives the last
 * selection reported, or undefined before the first one. The returned draw renders again with the
 * original props plus its own changes, which don't carry over to a later draw.
 */
function open(changes: Partial<DeliveryQuoteProps> = {}) {
  const onChange = vi.fn<(selection: DeliveryQuoteSelection) => void>();
  const onRequestAuthoritativeQuote = vi.fn(async () => binding as never);
  const props = {
    restaurantLocation: normalizeRestaurantLocation({ latitude: 4.65, longitude: -74.06 }),
    pricing: normalizeRestaurantDeliveryPricing({ enabled: true }),
    demandControl: normalizeRestaurantDemandControl({}),
    orderingHours: readOrderingHours({}),
    orderSubtotal: 20_000,
    items: [{ productId: "p1", quantity: 1 }],
    bindingQuotes: true,
    selection: null,
    onChange,
    onRequestAuthoritativeQuote,
    // There is no formattedAddress in this answer, so the text that the guest typed stays as it
    // is.
    onRequestGeocode: async () => ({ location: nearby }),
    ...changes,
  };
  const draw = (others: Partial<DeliveryQuoteProps> = {}) =>
    show(<RestaurantDeliveryLocationQuote {...props} {...others} />);
  draw();
  return { draw, onRequestAuthoritativeQuote, read: () => onChange.mock.lastCall?.[0] };
}

const readText = () => document.body.textContent ?? "";
const writeAddress = (text: string) => insert(find<HTMLInputElement>("#restaurant-delivery-address"), text);

/**
 * The empty act lets the promises started by the click settle and their state updates render, so
 * that the next assertion sees the result.
 */
async function press(name: string): Promise<void> {
  click(findButton(name));
  await act(async () => {});
}

test("only a price that the cloud confirmed lets the order go, and only for what it was asked for", async () => {
  const { draw, read } = open();
  // The field keeps what was inserted before, so the two parts add up to "Calle 9 # 3-21". The
  // first part alone isn't accepted as a delivery address.
  writeAddress("Call");
  expect(readText()).toContain("Escribe una dirección suficientemente precisa.");
  writeAddress("e 9 # 3-21");
  await press("Ubicar esta dirección");
  expect(readText()).toContain("Estimación preliminar");
  // The estimate is already covered, but with bindingQuotes on, readiness also needs an
  // authoritative quote.
  expect(read()).toMatchObject({ ready: false, quote: { coverageStatus: "covered", authoritative: false } });
  await press("Confirmar ruta y precio final");
  expect(read()).toMatchObject({ ready: true, address: "Calle 9 # 3-21", quote: { quoteId: "q1" } });
  expect(readText()).toContain("Vence pronto.");
  // The cart's lines belong to the inputs that a binding price is stored with. A quantity of 2
  // changes them, so the confirmed price no longer matches and the estimate takes its place.
  draw({ items: [{ productId: "p1", quantity: 2 }] });
  expect(read()).toMatchObject({ ready: false, quote: { authoritative: false } });
});

test("what a guest adds to their address while it is looked for stays", async () => {
  let answerSearch: (place: object) => void = () => {};
  // The search stays pending until the test calls answerSearch, which leaves time to type while it
  // runs.
  const { read } = open({ onRequestGeocode: () => new Promise<object>((resolve) => (answerSearch = resolve)) });
  writeAddress("Calle 9 # 3-21");
  await press("Ubicar esta dirección");
  writeAddress(", apto 301");
  await act(async () => answerSearch({ location: nearby, formattedAddress: "Calle 9 # 3-21" }));
  // The found text is dropped because the address has changed since the search began, but the
  // coordinates are still taken.
  expect(read()).toMatchObject({ address: "Calle 9 # 3-21, apto 301", customerLocation: nearby });
});

test("whoever comes back to the cart has the price that was confirmed, until it is over", async () => {
  // The clock must be fake before expiresAt is computed, so that exactly 60,000 ms remain and they
  // pass only when the test advances them.
  vi.useFakeTimers();
  const expiresAt = new Date(Date.now() + 60_000).toISOString();
  const first = open({ onRequestAuthoritativeQuote: async () => ({ ...binding, expiresAt }) as never });
  writeAddress("Calle 9 # 3-21");
  await press("Ubicar esta dirección");
  await press("Confirmar ruta y precio final");
  // Removing the card discards its state. Only the selection that it reported can carry the price
  // over to the next one.
  show(null);
  const selection = first.read() ?? null;
  const second = open({ selection });
  expect(second.read()).toMatchObject({ ready: true, quote: { quoteId: "q1" } });
  // The hook's timer drops the price at this moment. The card doesn't request a new one by itself,
  // because that happens only when it is mounted.
  act(() => vi.advanceTimersByTime(60_000));
  expect(second.read()).toMatchObject({ ready: false, quote: { authoritative: false } });
  // findButton throws if the button is missing, so the call is an assertion in itself.
  findButton("Confirmar ruta y precio final");
  show(null);
  // The guest had confirmed the price, so a new one is requested automatically.
  const third = open({ selection });
  // The new request has started but its answer is only processed in the act below, so the order is
  // held back in between.
  expect(third.read()).toMatchObject({ ready: false });
  await act(async () => {});
  expect(third.read()).toMatchObject({ ready: true, address: "Calle 9 # 3-21" });
});

test("what a guest told before is still there; without confirmed prices the estimate does", () => {
  const point = { ...nearby, accuracyMeters: 0, isFromAddress: true };
  const told = { customerLocation: point, address: "Calle 9", addressReference: "Portería", scheduledFor: "" };
  // The stored selection says that it isn't ready, but the card works this out anew. Without
  // binding quotes, a covered estimate is enough.
  const { read } = open({ bindingQuotes: false, selection: { ...told, quote: null, ready: false } });
  expect(read()).toMatchObject({ ...told, ready: true });
});

test("a paused kitchen and a missing hour keep the order back", () => {
  const point = { ...nearby, accuracyMeters: 0, isFromAddress: true };
  const selection = { customerLocation: point, address: "Calle 9", addressReference: "", scheduledFor: "" };
  const told = { bindingQuotes: false, selection: { ...selection, quote: null, ready: false } };
  const paused = open({ ...told, demandControl: normalizeRestaurantDemandControl({ status: "paused" }) });
  expect(paused.read()?.ready).toBe(false);
  const timed = open({ ...told, demandControl: normalizeRestaurantDemandControl({ scheduledOrderingEnabled: true }) });
  // An order for as soon as possible needs no hour, so merely allowing scheduled orders holds
  // nothing back.
  expect(timed.read()?.ready).toBe(true);
  click(findButton("Programar"));
  expect(readText()).toContain("Selecciona la hora para habilitar la cotización.");
  expect(timed.read()?.ready).toBe(false);
  click(findButton("Lo antes posible"));
  expect(timed.read()?.ready).toBe(true);
});

test("a closed restaurant says when it opens, and takes orders for then", async () => {
  // This is a Thursday, two hours before that day's window of 13:00 to 15:00 opens.
  vi.useFakeTimers({ now: new Date("2026-03-05T11:00-05:00") });
  const { read } = open({
    orderingHours: readOrderingHours({ weeklyHours: { thursday: { open: "13:00", close: "15:00" } } }),
    demandControl: normalizeRestaurantDemandControl({ scheduledOrderingEnabled: true }),
  });
  expect(readText()).toMatch(/El restaurante está cerrado. Abre hoy a las 1:00.p..m./);
  writeAddress("Calle 9 # 3-21");
  await press("Ubicar esta dirección");
  // Without a scheduled time the present hour counts, and since the restaurant is closed now, the
  // button isn't offered.
  expect(() => findButton("Confirmar ruta y precio final")).toThrow();
  click(findButton("Programar"));
  // The field holds a local time without a zone, so the instant is converted to the device's zone
  // first. That way the test doesn't depend on where it runs.
  const choose = (time: string) =>
    chooseTime(
      find("#restaurant-delivery-scheduled-for"),
      toLocalMinute(new Date(`2026-03-05T${time}-05:00`).getTime()),
    );
  choose("15:30");
  expect(readText()).toMatch(/A esa hora el restaurante está cerrado. Abre el viernes/);
  choose("13:30");
  await press("Confirmar ruta y precio final");
  // 13:30 at five hours behind UTC is 18:30 UTC.
  expect(read()).toMatchObject({ ready: true, scheduledFor: "2026-03-05T18:30:00.000Z" });
});

/** Enters a time as the browser's own calendar does. React only notices it through the input's original setter. */
function chooseTime(field: HTMLInputElement, time: string): void {
  act(() => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, time);
    field.dispatchEvent(new InputEvent("input", { bubbles: true }));
  });
}

test("an hour that was free when the menu opened is over at some time, unless the restaurant has agreed to it", async () => {
  vi.useFakeTimers({ now: new Date("2026-03-05T11:00:20") });
  const demandControl = normalizeRestaurantDemandControl({ scheduledOrderingEnabled: true });
  const { read, onRequestAuthoritativeQuote } = open({ demandControl });
  writeAddress("Calle 9 # 3-21");
  await press("Ubicar esta dirección");
  click(findButton("Programar"));
  const field = find<HTMLInputElement>("#restaurant-delivery-scheduled-for");
  expect(field.min).toBe("2026-03-05T12:00");
  chooseTime(field, "2026-03-05T12:00");
  expect(readText()).not.toContain("Elige una hora entre 45 minutos");
  // It is now 11:30:20, so 12:00 is less than 45 minutes away. The choice that was valid is
  // refused, and pressing the button sends no request.
  act(() => vi.advanceTimersByTime(30 * 60_000));
  expect(readText()).toContain("Elige una hora entre 45 minutos");
  await press("Confirmar ruta y precio final");
  expect(onRequestAuthoritativeQuote).not.toHaveBeenCalled();

  chooseTime(field, "2026-03-05T12:30");
  await press("Confirmar ruta y precio final");
  // At 11:50:20 only about 40 minutes remain until 12:30. The time still holds, because an
  // authoritative quote lowers the minimum lead to 0.
  act(() => vi.advanceTimersByTime(20 * 60_000));
  expect(read()).toMatchObject({ ready: true, scheduledFor: new Date("2026-03-05T12:30").toISOString() });
});

test.each(["routing_unavailable", "address_validation_unavailable"])(
  "whoever reads %s can ask for the price again",
  async (coverageStatus) => {
    const onRequestAuthoritativeQuote = vi.fn(async () => binding as never);
    // Only the first request gets this answer; the second one falls back to the binding price.
    onRequestAuthoritativeQuote.mockResolvedValueOnce({ coverageStatus, authoritative: false } as never);
    const { read } = open({ onRequestAuthoritativeQuote });
    writeAddress("Calle 9 # 3-21");
    await press("Ubicar esta dirección");
    await press("Confirmar ruta y precio final");
    // The answer replaces the estimate because the inputs are unchanged. Its status is one of the
    // two that keep the button available without coverage.
    expect(read()).toMatchObject({ ready: false, quote: { coverageStatus } });
    await press("Confirmar ruta y precio final");
    expect(read()).toMatchObject({ ready: true, quote: { quoteId: "q1" } });
  },
);

test("a guest whose device says no reads what to do", async () => {
  // Fails at once with code 1, which the Geolocation API uses for a denied permission.
  const getCurrentPosition = (_: unknown, refuse: (failure: object) => void) => refuse({ code: 1 });
  vi.stubGlobal("navigator", { geolocation: { getCurrentPosition } });
  open();
  await press("Permitir ubicación y calcular");
  expect(readText()).toContain("No se concedió el permiso.");
});
