/*
 * Checks the poster window through its rendered controls: which name it shows, when an edit is
 * stored on the device and when it is passed on, and what happens to an address that is too long.
 * Fake timers control the delay before `persistSettings` runs, so the tests can tell the immediate
 * local copy from the later call.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import CatalogQrModal from "./CatalogQrModal";
import { readLocalCatalogQrSettings } from "./posterSettings";

const show = prepareTestPage();
const persistSettings = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  persistSettings.mockClear();
});

async function openPoster(store: Partial<StoreRecord>, catalogUrl = "https://sol.quorvi.test/") {
  const shared = { restaurantMode: false, persistSettings, onCopyError: () => {}, onClose: () => {} };
  show(<CatalogQrModal {...shared} store={{ id: "s1", ...store }} catalogUrl={catalogUrl} />);
  // Waits until it is known that the store has no logo.
  await act(async () => {});
}
const nameField = () => find<HTMLInputElement>("#catalog-qr-name");
const wait = (ms: number) => act(() => vi.advanceTimersByTime(ms));

test("the poster bears the store's present name until somebody writes another, and only that is kept", async () => {
  await openPoster({ name: "Sol" });
  await openPoster({ name: "Sol y Luna" });
  expect(nameField().value).toBe("Sol y Luna");
  wait(1_000);
  expect(readLocalCatalogQrSettings("s1")).toBeUndefined();
  expect(persistSettings).not.toHaveBeenCalled();

  // A trailing space shows in the field but doesn't count as another name, so nothing is stored.
  insert(nameField(), " ");
  expect(nameField().value).toBe("Sol y Luna ");
  expect(readLocalCatalogQrSettings("s1")).toBeUndefined();
  // Three letters without a pause are stored locally at once, yet lead to a single
  // `persistSettings` call after the wait.
  for (const letter of "24h") insert(nameField(), letter);
  expect(readLocalCatalogQrSettings("s1")).toMatchObject({ displayName: "Sol y Luna 24h" });
  wait(1_000);
  expect(persistSettings.mock.calls).toMatchObject([[{ displayName: "Sol y Luna 24h" }]]);

  // Closing must send the waiting edit exactly once: the extra second would reveal a timer that
  // still fires afterwards.
  insert(nameField(), "!");
  click(findButton("Salir"));
  wait(1_000);
  expect(persistSettings.mock.calls.slice(1)).toMatchObject([[{ displayName: "Sol y Luna 24h!" }]]);
  await openPoster({ name: "Luna" });
  expect(nameField().value).toBe("Sol y Luna 24h!");
});

test("an address that no code can hold gives a reason in place of a poster", async () => {
  // The address has 24 + 700 = 724 characters.
  await openPoster({}, `https://sol.quorvi.test/${"a".repeat(700)}`);
  expect(find("[role=alert]").textContent).toContain("demasiado largo para un código QR");
  expect(findButton("Copiar").disabled).toBe(true);
});
