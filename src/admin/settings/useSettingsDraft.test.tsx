/*
 * Checks what the settings draft does while a save is still running. The saving itself is replaced
 * by a promise that a test ends when it likes, with success or failure. In between, the test
 * types, renders the store anew or switches to another one, and then looks at the draft that the
 * last render left behind.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { type SettingsDraft, useSettingsDraft } from "./useSettingsDraft";

/**
 * Each started save puts its own resolver here, so endSave ends the latest one.
 */
let endSave = (_isSaved: boolean) => {};
vi.mock("./saveSettingsForm", () => ({
  saveSettingsForm: () =>
    new Promise<boolean>((resolve) => {
      endSave = resolve;
    }),
}));

const show = prepareTestPage();
const device = { primaryColor: "#0f766e", darkModeEnabled: false, textScale: 1 };
const services = {
  stores: [],
  onStoreSaved() {},
  onDevicePreferencesChange() {},
  republishCatalog: async () => ({}),
  readProducts: async () => [],
  onProductsWritten() {},
  offerColorForCatalog() {},
  showNotification() {},
  showSettingsSection() {},
};
let draft: SettingsDraft;

/**
 * Publishes the hook's result on every render, so `draft` must be read again after each act.
 */
function Form({ store }: { store: { id: string; [setting: string]: unknown } }) {
  draft = useSettingsDraft(store, device, services);
  return null;
}

test("what is typed while a save runs is still there after it, to be saved next", async () => {
  const store = { id: "s1", discountStep: 5, cashierMaxDiscount: 10 };
  show(<Form store={store} />);
  act(() => draft.change({ discountStep: "" }));
  // Not awaited, because the promise stays open until endSave is called.
  act(() => void draft.save());
  act(() => draft.change({ cashierMaxDiscount: 15 }));
  // The saved record arrives before the save ends, with the step stored as 1.
  show(<Form store={{ ...store, discountStep: 1 }} />);
  await act(async () => endSave(true));
  expect(draft.form).toMatchObject({ discountStep: 1, cashierMaxDiscount: 15 });
  expect(draft).toMatchObject({ hasChanges: true, isSaving: false });

  // Goes back to the stored 10, not to the values from before the save.
  act(() => draft.discard());
  expect(draft.form).toMatchObject({ discountStep: 1, cashierMaxDiscount: 10 });
});

test("a failed save leaves everything to be saved again, and another store has none of it", async () => {
  show(<Form store={{ id: "s1" }} />);
  act(() => draft.change({ fiadosEnabled: true }));
  act(() => void draft.save());
  await act(async () => endSave(false));
  expect(draft).toMatchObject({ hasChanges: true, isSaving: false });
  show(<Form store={{ id: "s2" }} />);
  expect(draft).toMatchObject({ hasChanges: false, form: { fiadosEnabled: false } });
});

test("a save that ends after somebody went to another store changes nothing there", async () => {
  show(<Form store={{ id: "s1", discountStep: 5 }} />);
  act(() => draft.change({ discountStep: 10 }));
  act(() => void draft.save());
  show(<Form store={{ id: "s2", discountStep: 5 }} />);
  act(() => draft.change({ cashierMaxDiscount: 15 }));
  // Ends the save of s1 while s2 is open; the 15 typed there must still count as unsaved.
  await act(async () => endSave(true));
  show(<Form store={{ id: "s2", discountStep: 7 }} />);
  expect(draft.form).toMatchObject({ discountStep: 7, cashierMaxDiscount: 15 });
});
