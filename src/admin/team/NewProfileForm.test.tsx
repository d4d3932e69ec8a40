/*
 * Mounts the form for new profiles with a mocked `createTeamProfile` and checks what it is called
 * with. The mock's answer decides whether the form empties itself, so a test sets it before
 * submitting where that matters.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { QuorviLanguageProvider } from "../../core/preferences/QuorviLanguageProvider";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";
import { find, findButton, insert, prepareTestPage, type TextField } from "../../ui/controls/testing/testPage";
import { NewProfileForm } from "./NewProfileForm";
import type { ProfileDraft } from "./teamActions";

/**
 * Hoisted, because vitest moves `vi.mock` above the imports, and its factory needs this function.
 */
const createTeamProfile = vi.hoisted(() => vi.fn());
vi.mock("./teamActions", () => ({ createTeamActions: () => ({ createTeamProfile }) }));

const show = prepareTestPage();
const ana: TeamProfile = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true };

const open = (store: StoreRecord = { id: "s1" }) =>
  show(
    <QuorviLanguageProvider>
      <NewProfileForm
        store={store}
        accountStores={[]}
        editor={ana}
        profiles={[ana]}
        onEditProfile={vi.fn()}
        onProfileSaved={vi.fn()}
        onProfileRemoved={vi.fn()}
        showNotification={vi.fn()}
        setConfirmDialog={vi.fn()}
      />
    </QuorviLanguageProvider>,
  );
/**
 * Leaves out checkboxes and file inputs, so the name comes first and the PIN second.
 */
const listTyped = () => [...document.querySelectorAll<TextField>("input:not([type=checkbox], [type=file])")];
/**
 * The asynchronous `act` lets the form finish its work after the answer before the test goes on.
 */
const submit = () => act(async () => find<HTMLFormElement>("form").requestSubmit());

beforeEach(() => createTeamProfile.mockReset());

test("an answer that was lost makes no second profile, also when the window was closed meanwhile", async () => {
  open();
  const [name, pin] = listTyped();
  if (name && pin) {
    insert(name, "Rosa");
    insert(pin, "2468");
  }
  // Stands for an attempt whose answer was lost: the form must keep what was typed.
  createTeamProfile.mockResolvedValue(false);
  await submit();
  // Takes the form off the page. The name survives in the draft, but the PIN was only in the
  // component's state and has to be typed again.
  show(null);
  open();
  expect(listTyped().map(({ value }) => value)).toEqual(["Rosa", ""]);

  createTeamProfile.mockResolvedValue(true);
  const [, samePin] = listTyped();
  if (samePin) insert(samePin, "2468");
  await submit();
  // The first argument of each call is the profile's id. The same id twice means that the second
  // attempt can't make another profile.
  const [[firstId], [secondId]] = createTeamProfile.mock.calls as [[string], [string]];
  expect(secondId).toBe(firstId);
  expect(listTyped().map(({ value }) => value)).toEqual(["", ""]);

  const [nextName] = listTyped();
  if (nextName) insert(nextName, "Luis");
  // Cancelling must empty a draft that was begun but never submitted.
  act(() => findButton("Cancelar").click());
  expect(listTyped().map(({ value }) => value)).toEqual(["", ""]);
});

test("a restaurant's new cashier with one more right can also charge", async () => {
  open({ id: "s2", businessType: "restaurant", restaurant: { enabled: true } });
  const [name] = listTyped();
  if (name) insert(name, "Marta");
  const rights = [...document.querySelectorAll<HTMLLabelElement>("label")];
  // Only this one right is clicked, so the other two expected below must already come with the
  // draft. The submit works without a prepared answer, because the call is recorded either way.
  act(() => rights.find(({ textContent }) => textContent === "Autorizar anulaciones de restaurante")?.click());
  await submit();
  const [[, draft]] = createTeamProfile.mock.calls as [[string, ProfileDraft]];
  expect(draft.permissions).toEqual(
    expect.arrayContaining(["restaurant_accounts_manage", "restaurant_shifts_manage", "restaurant_orders_cancel"]),
  );
});
