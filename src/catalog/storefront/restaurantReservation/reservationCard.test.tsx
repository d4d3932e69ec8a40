/*
 * Tests the reservation card together with its windows and the rules of its settings, with the
 * cloud call mocked. A table of settings checks when the card appears at all. The longer test
 * sends a form that is incomplete, then one that fails, then the same one with success, and at
 * last a second form. It compares the recorded calls by position, so its sends must keep their
 * order.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { normalizeGuestFlowSettings } from "../../../restaurant/settings/guestFlowSettings";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { RestaurantPublicReservationCard } from "./RestaurantPublicReservationCard";

/**
 * vi.mock is moved above the imports, so the object its factory returns must be hoisted to exist
 * by then.
 */
const cloud = vi.hoisted(() => ({ restaurantPublicReservationCreate: vi.fn() }));
vi.mock("../../../core/backend/buyersClient", () => ({ buyersClient: cloud }));

const showPage = prepareTestPage();
const open = { enabled: true, publicReservationsEnabled: true };
const show = (guestFlow: object) =>
  showPage(
    <RestaurantPublicReservationCard
      catalogId="el-fogon"
      guestFlow={normalizeGuestFlowSettings(guestFlow)}
      themeStyle={{}}
    />,
  );
const isShown = () => document.querySelector("[aria-label='Reservas del restaurante']") !== null;

// The switch has to be a boolean: the text "true" hides the card. The first row leaves
// reservationsEnabled out and still shows the card, so a missing value does not count as off,
// while false does.
test.each([
  { guestFlow: open, shown: true },
  { guestFlow: { ...open, publicReservationsEnabled: "true" }, shown: false },
  { guestFlow: { ...open, reservationsEnabled: false }, shown: false },
  { guestFlow: { ...open, enabled: false }, shown: false },
])("with $guestFlow diners can ask for a table: $shown", ({ guestFlow, shown }) => {
  show(guestFlow);
  expect(isShown()).toBe(shown);
});

/** Enters a date or a time as a picker does, without typing. */
function choose(type: "date" | "time", value: string): void {
  const field = find<HTMLInputElement>(`[type='${type}']`);
  // React tracks the value through a setter on the input itself and would take the event for no
  // change. The setter of the prototype bypasses that, so onChange runs.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, value);
  act(() => field.dispatchEvent(new Event("input", { bubbles: true })));
}

test("a request that failed stays filled in and is sent again as the same one; the next one is another", async () => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  show(open);
  // Leads from the closed card to a form that is complete but for the phone number, which ends one
  // digit short.
  const fill = async () => {
    click(findButton("Reservar mesa"));
    // The fields exist only once the dynamic import of the windows has settled.
    await act(() => vi.dynamicImportSettled());
    // A new request has no consent yet. On the second call this also shows that the consent of the
    // first form was not kept.
    expect(findButton("Solicitar reserva").disabled).toBe(true);
    insert(find("[autocomplete='name']"), "Eva");
    insert(find("[type='tel']"), "300555");
    choose("date", "2026-03-07");
    choose("time", "20:00");
    click(find("[type='checkbox']"));
  };
  const send = () => act(async () => findButton("Solicitar reserva").click());

  await fill();
  await send();
  // Nothing was sent, because a phone number with six digits is too short.
  expect(cloud.restaurantPublicReservationCreate).not.toHaveBeenCalled();
  // The seventh digit makes the number long enough, so this send reaches the cloud.
  insert(find("[type='tel']"), "1");
  cloud.restaurantPublicReservationCreate.mockRejectedValueOnce(new Error("No quedan cupos."));
  await send();
  expect(find("[role='alert']").textContent).toBe("No quedan cupos.");
  click(findButton("Entendido"));
  cloud.restaurantPublicReservationCreate.mockResolvedValue({ referenceCode: "K7QX" });
  // Nothing was entered again since the failure: what is sent is what the form kept.
  await send();
  expect(document.body.textContent).toContain("Tu solicitud quedó registrada con el código K7QX.");
  expect(document.querySelector("[type='tel']")).toBeNull();
  click(findButton("Entendido"));
  await fill();
  insert(find("[type='tel']"), "1");
  await send();
  // Three calls for four sends, as the first one stopped at the phone number: the failure, its
  // retry and the second form.
  const [first, again, next] = cloud.restaurantPublicReservationCreate.mock.calls.map(([request]) => request);
  // Nobody entered the party size; 2 is what a new request starts with.
  expect(first).toMatchObject({ catalogId: "el-fogon", partySize: 2, consentVersion: "restaurant-reservation-v1" });
  expect(again).toEqual(first);
  // Both forms were filled in alike, so only the actionId can make the difference.
  expect(next).not.toEqual(first);
});
