/*
 * Submits the form for a store's first profile twice while the first save is still waiting, and
 * expects a single call to create it.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { QuorviLanguageProvider } from "../../core/preferences/QuorviLanguageProvider";
import { find, insert, prepareTestPage, type TextField } from "../../ui/controls/testing/testPage";
import { FirstProfileForm } from "./FirstProfileForm";
import { createProfile } from "./profileRecords";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("../../admin/team/profileCredential", () => ({ hashCredential: async () => "hash" }));
// This promise never settles, so the form stays in its saving state for the whole test.
vi.mock("./profileRecords", () => ({ createProfile: vi.fn(() => new Promise(() => {})) }));

const show = prepareTestPage();

test("a slow line and a second tap make no second administrator", async () => {
  show(
    <QuorviLanguageProvider>
      <FirstProfileForm storeId="faro" storeMode="pin4" isRestaurant={false} />
    </QuorviLanguageProvider>,
  );
  // Relies on the order in the page: the name comes first, then the PIN.
  const [name, pin] = document.querySelectorAll<TextField>("input");
  if (name && pin) {
    insert(name, "Ana");
    insert(pin, "1234");
  }
  // Each tap has its own act, so the saving state of the first is rendered before the second
  // submits.
  for (let tap = 0; tap < 2; tap++) await act(async () => find<HTMLFormElement>("form").requestSubmit());
  expect(createProfile).toHaveBeenCalledOnce();
});
