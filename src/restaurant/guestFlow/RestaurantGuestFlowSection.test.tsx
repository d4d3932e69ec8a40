/*
 * Drives the settings section and the list of guests through a rendered page, with the calls to
 * the cloud replaced by mocks. Section stands in for the hub and keeps the settings in state, so a
 * changed option comes back to the component as it would in use. Before each test the list answers
 * with one waiting group and two free tables, and openDoor leads to the waiting list. The tests
 * then set the answer of a call, press buttons by their names, and check what was sent or what the
 * user was told.
 */
import { act, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { RestaurantHub } from "../settings/hub/restaurantHub";
import { GuestFlowEntries } from "./GuestFlowEntries";
import RestaurantGuestFlowSection from "./RestaurantGuestFlowSection";

/**
 * Vitest moves vi.mock above the imports, so the object that its factory returns has to be hoisted
 * as well; a plain constant would not be initialized yet.
 */
const cloud = vi.hoisted(() => ({
  restaurantGuestFlowList: vi.fn(),
  restaurantGuestFlowSave: vi.fn(),
  restaurantGuestFlowUpdateStatus: vi.fn(),
  restaurantGuestFlowSeat: vi.fn(),
}));
vi.mock("../../core/backend/backendClients", () => ({ restaurantClient: cloud }));

const show = prepareTestPage();
const showNotification = vi.fn();
const account = { ownerUid: "ana", storeId: "s1", profileId: "" };
/**
 * Six people fit the table for 8 but not the one for 4. Revision 3 has to come back as
 * expectedRevision when the group is seated.
 */
const waiting = { id: "door", kind: "waitlist", guestDisplayName: "Luis", partySize: 6, revision: 3 };
/**
 * Created now, because the component runs on the real clock: with a fixed date the group would
 * soon belong to a past evening and land in the folded section.
 */
const entries = [{ ...waiting, createdAt: new Date().toISOString() }];
const freeTables = [4, 8].map((capacity) => ({ id: `t${capacity}`, label: `Mesa ${capacity}`, capacity }));
/**
 * An error that carries a code beside its message, in the form in which Firebase functions reject.
 */
const refusal = (code: string, message = "") => Object.assign(new Error(message), { code });
/**
 * The settings as last rendered by Section, so that a test can look at them from outside.
 */
let stored: object;

/**
 * Holds only the parts of the hub that the section reads, hence the cast. Patches are merged into
 * the state and nothing is saved anywhere.
 */
function Section({ guestFlow }: { guestFlow: object }) {
  const [restaurant, setRestaurant] = useState<object>({ guestFlow });
  stored = (restaurant as { guestFlow: object }).guestFlow;
  const updateRestaurant = (patch: object) => setRestaurant((before) => ({ ...before, ...patch }));
  const tables = { load: async () => {} };
  const hub = { restaurant, updateRestaurant, account, tables, showNotification };
  return <RestaurantGuestFlowSection hub={hub as unknown as RestaurantHub} />;
}

/**
 * An empty async act lets promises that are already resolved run on and React apply the updates
 * that follow.
 */
const settle = () => act(async () => {});
const tell = () => showNotification.mock.lastCall?.[0];
const press = async (name: string) => {
  click(findButton(name));
  await settle();
};

beforeEach(() => {
  // Forgets the calls but keeps the answers that were set, so the list, which some tests answer
  // differently, gets its usual answer again below.
  vi.clearAllMocks();
  cloud.restaurantGuestFlowList.mockResolvedValue({ entries, freeTables });
});

/**
 * Reservations are shown first, so the waiting group can't be found until the other view is
 * chosen.
 */
const openDoor = async () => {
  show(<Section guestFlow={{ enabled: true }} />);
  await settle();
  await press("Lista de espera");
};

test("nobody is asked for until it is on, and the list is there before that is saved", async () => {
  show(<Section guestFlow={{ waitlistEnabled: false }} />);
  await settle();
  expect(cloud.restaurantGuestFlowList).not.toHaveBeenCalled();
  click(find<HTMLInputElement>('input[type="checkbox"]'));
  await settle();
  expect(cloud.restaurantGuestFlowList).toHaveBeenCalledWith(account);
  // One click stores the complete normalized settings: the default notifier is filled in and the
  // waitlistEnabled that was set before survives.
  expect(stored).toMatchObject({ enabled: true, waitlistEnabled: false, readyNotifier: { mode: "mobile_push" } });
  expect(showNotification).not.toHaveBeenCalled();
});

// Renders the list without the settings around it, since the section passes no changesElsewhere.
// Only that number differs between the two renderings, and Eva can be seen only if the waiting
// list is still chosen after the second.
test("whoever stands at the door sees who reserves meanwhile, without asking for it", async () => {
  const door = { account, showNotification, timeZone: "America/Bogota", defaultQuotedWaitMinutes: 20 };
  show(<GuestFlowEntries {...door} changesElsewhere={0} />);
  await settle();
  await press("Lista de espera");
  const eva = { ...waiting, id: "eva", guestDisplayName: "Eva", createdAt: new Date().toISOString() };
  cloud.restaurantGuestFlowList.mockResolvedValue({ entries: [...entries, eva], freeTables });
  show(<GuestFlowEntries {...door} changesElsewhere={1} />);
  await settle();
  expect(document.body.textContent).toContain("Eva");
  expect(showNotification).not.toHaveBeenCalled();
});

test("a form whose answer was lost is sent again as the same one, with what was corrected", async () => {
  await openDoor();
  click(findButton("Agregar"));
  insert(find('[role="dialog"] input'), "Eva");
  // Fails once, with a code that leaves open whether the entry was stored.
  cloud.restaurantGuestFlowSave.mockRejectedValueOnce(refusal("functions/unavailable"));
  await press("Guardar");
  expect(tell()).toBe("No fue posible guardar el registro.");
  insert(find('[role="dialog"] input'), "s");
  cloud.restaurantGuestFlowSave.mockResolvedValue({ entry: { ...waiting, id: "eva", guestDisplayName: "Evas" } });
  await press("Guardar");
  // Takes the first argument of each call. Apart from the corrected name they must be equal, which
  // includes the action id.
  const [[first], [second]] = cloud.restaurantGuestFlowSave.mock.calls as [[object], [object]];
  expect(second).toEqual({ ...first, guestDisplayName: "Evas" });
  expect(tell()).toBe("Grupo agregado a la lista de espera.");
  expect(document.querySelector('[role="dialog"]')).toBeNull();
});

// The first case is a notice that reached no device, so the message has to advise the manual way;
// a sent notice and none at all both read as a plain update.
test.each([
  { notification: { adapter: "mobile_push", status: "no_device" }, says: "usa el aviso manual como respaldo" },
  { notification: { adapter: "mobile_push", status: "sent" }, says: "Estado actualizado." },
  { notification: null, says: "Estado actualizado." },
])("a notice with $notification says: $says", async ({ notification, says }) => {
  await openDoor();
  const entry = { ...waiting, status: "notified", notification };
  cloud.restaurantGuestFlowUpdateStatus.mockResolvedValue({ entry });
  await press("Avisar listo: Luis");
  expect(tell()).toContain(says);
});

test("whoever confirms a reservation reads that others have taken its places", async () => {
  // A day far ahead keeps the reservation open whenever the test runs.
  const booked = { ...waiting, kind: "reservation", serviceDate: "2099-03-05", serviceTime: "19:30" };
  cloud.restaurantGuestFlowList.mockResolvedValue({ entries: [booked] });
  show(<Section guestFlow={{ enabled: true }} />);
  await settle();
  // The confirmation succeeds and the warning comes with it: isOverbooked is part of an answer and
  // not an error.
  cloud.restaurantGuestFlowUpdateStatus.mockResolvedValue({ entry: booked, isOverbooked: true });
  await press("Confirmar: Luis");
  expect(tell()).toContain("ya hay más personas que cupos");
});

test("what another device changed is read again before anybody is told, and only a table with room is offered", async () => {
  await openDoor();
  // The number of reads so far is also the index of the next one, which is the read that must
  // follow the refusal.
  const reads = cloud.restaurantGuestFlowList.mock.calls.length;
  cloud.restaurantGuestFlowSeat.mockRejectedValue(refusal("functions/aborted", "Alguien más lo cambió."));
  click(findButton("Pasar a mesa: Luis"));
  expect(find('[role="dialog"]').textContent).toContain("Mesa 8 · 8 personas");
  await press("Abrir y asignar");
  expect(cloud.restaurantGuestFlowSeat).toHaveBeenCalledWith(
    expect.objectContaining({ entryId: "door", tableId: "t8", expectedRevision: 3 }),
  );
  // Vitest numbers the calls of all mocks in one sequence, so the read and the message can be
  // compared. The default 0 makes the comparison fail if nobody was told.
  const [toldAt = 0] = showNotification.mock.invocationCallOrder;
  expect(cloud.restaurantGuestFlowList.mock.invocationCallOrder[reads]).toBeLessThan(toldAt);
  expect(tell()).toBe("Alguien más lo cambió.");
});

test("a group that no table has room for sits down at tables that are pushed together", async () => {
  // Ten people exceed both tables, so none is preselected, both are offered, and the button stays
  // disabled until one is picked.
  cloud.restaurantGuestFlowList.mockResolvedValue({ entries: [{ ...waiting, partySize: 10 }], freeTables });
  await openDoor();
  click(findButton("Pasar a mesa: Luis"));
  expect(find('[role="dialog"] [role="status"]').textContent).toContain("juntar mesas");
  expect(findButton("Abrir y asignar").disabled).toBe(true);
  click(find('[role="dialog"] [aria-label^="Mesa disponible"]'));
  await press("Mesa 8 · 8 personas");
  await press("Abrir y asignar");
  expect(cloud.restaurantGuestFlowSeat).toHaveBeenCalledWith(expect.objectContaining({ tableId: "t8" }));
});

test("a notice whose answer never came is sent again as the same one", async () => {
  await openDoor();
  vi.useFakeTimers();
  // A promise that never settles stands for the lost answer; 20 seconds of fake time are enough
  // for the wait to be given up. Real timers return before the second attempt.
  cloud.restaurantGuestFlowUpdateStatus.mockReturnValueOnce(new Promise(() => {}));
  await press("Avisar listo: Luis");
  await act(() => vi.advanceTimersByTimeAsync(20_000));
  vi.useRealTimers();
  expect(tell()).toContain("No llegó la respuesta.");
  cloud.restaurantGuestFlowUpdateStatus.mockResolvedValue({ entry: { ...waiting, status: "notified" } });
  await press("Avisar listo: Luis");
  const [[first], [second]] = cloud.restaurantGuestFlowUpdateStatus.mock.calls as [[object], [object]];
  expect(second).toEqual(first);
});

test("of a reservation that is over one reads which day it was for", async () => {
  // Without a kind or a party size it still shows among the reservations, as one person. Being
  // canceled, it lies in the folded section, which has to be opened first.
  const over = {
    id: "old",
    guestDisplayName: "Eva",
    status: "canceled",
    serviceDate: "2026-03-05",
    serviceTime: "19:30",
  };
  cloud.restaurantGuestFlowList.mockResolvedValue({ entries: [over] });
  show(<Section guestFlow={{ enabled: true }} />);
  await settle();
  click(find("summary"));
  expect(document.body.textContent).toContain("1 persona(s) · jueves, 5 de marzo");
});
