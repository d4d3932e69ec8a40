/*
 * Plays successive starts of the application with the same local storage and checks when the
 * decision about a catalog is shown. Each call of open mounts the dialog afresh, so what carries
 * over between calls is what the device has stored.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { CatalogDecisionDialog } from "./CatalogDecisionDialog";

const show = prepareTestPage();
const rejected = {
  id: "faro",
  catalogVerificationStatus: "rejected",
  catalogVerificationDecisionMessage: "La foto está borrosa.",
  catalogVerificationReviewedAt: "2026-05-10",
};

beforeEach(() => {
  localStorage.clear();
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
});

/** As the next start would show it. */
function open(store: StoreRecord = rejected): boolean {
  // Rendering null first unmounts the dialog and drops its state. Otherwise a decision hidden with
  // Escape would stay hidden.
  show(null);
  show(<CatalogDecisionDialog store={store} />);
  return document.querySelector("[role=dialog]") !== null;
}

test("a refused catalog is told of until somebody has read why, and again after the next review", () => {
  expect(open()).toBe(true);
  // The key is sent from the focused element and has to bubble to reach the handler on the wrapper
  // around the modal.
  const escapeKey = new KeyboardEvent("keydown", { key: "Escape", bubbles: true, cancelable: true });
  act(() => document.activeElement?.dispatchEvent(escapeKey));
  expect(document.querySelector("[role=dialog]")).toBeNull();

  expect(open()).toBe(true);
  click(findButton("Entendido"));
  expect(document.querySelector("[role=dialog]")).toBeNull();
  expect(open()).toBe(false);
  // A new review date makes a new storage key, so the mark for 2026-05-10 no longer applies.
  expect(open({ ...rejected, catalogVerificationReviewedAt: "2026-05-12" })).toBe(true);
});

test.each([true, false])("whose catalog is blocked reads how it opens again: %s", (catalogAccessBlocked) => {
  open({ ...rejected, catalogAccessBlocked });
  expect(document.body.textContent?.includes("envía las fotos de tu identificación")).toBe(catalogAccessBlocked);
});

test("an approval interrupts nobody", () => {
  expect(open({ ...rejected, catalogVerificationStatus: "approved" })).toBe(false);
  // The mark is written although nothing was drawn.
  expect(localStorage.getItem("velm-catalog-decision-faro-2026-05-10")).toBe("shown");
});
