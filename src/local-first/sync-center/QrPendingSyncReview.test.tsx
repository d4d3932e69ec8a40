/*
 * Renders the review for a device bound to one profile and checks which changes it lists, which of
 * them offer a discard, and how the confirmation can end. showReview turns operation fields into
 * items through the real buildSyncCenterItems. The tests steer the outcome through `onDiscard`,
 * which resolves to false, to true, or stays open until the test ends it.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createOperation } from "../testing/createOperation";
import QrPendingSyncReview from "./QrPendingSyncReview";
import { buildSyncCenterItems } from "./syncCenterItems";

const show = prepareTestPage();
const onDiscard = vi.fn();
const readPage = () => document.body.textContent ?? "";

// A reset and not just a clearing: a result set with mockResolvedValue would otherwise still
// answer in the next test.
beforeEach(() => onDiscard.mockReset());

/**
 * Adds a pending sale, "lost", that no outbox operation stands behind. The review has to leave it
 * out, and with no changes given the list must still count as empty.
 */
function showReview(...changes: object[]): void {
  const outboxOperations = changes.map((fields, place) =>
    createOperation({ clientMutationId: `op-${place}`, entityId: `r${place}`, ...fields }),
  );
  const items = buildSyncCenterItems({ outboxOperations, salesPending: [{ id: "lost", orderNumber: "QV-0" }] });
  const props = { isOpen: true, onClose: vi.fn(), storeId: "s1", profileId: "caja", loading: false, onDiscard };
  const renderRemedies = () => <button type="button">Volver a enviar</button>;
  show(<QrPendingSyncReview {...props} items={items} renderRemedies={renderRemedies} />);
}

test("only what this profile couldn't send is listed, and only what failed long ago can be given up", () => {
  // At 29 minutes a failure is still too recent: r1 is listed, but without a way to discard it.
  const justNow = new Date(Date.now() - 29 * 60_000).toISOString();
  showReview(
    { status: "failed", profileId: "caja" },
    { status: "failed", createdAtLocal: justNow },
    { status: "syncing" },
    { status: "failed", profileId: "other" },
    { status: "synced" },
  );
  const listed = [...document.querySelectorAll("section")].map((section) => section.getAttribute("aria-label"));
  expect(listed.sort()).toEqual(["Venta #r0", "Venta #r1", "Venta #r2"]);
  // Splitting gives one piece more than the text occurs, so 2 pieces mean a single discard button
  // among the three rows.
  expect(readPage().split("Descartar pendiente antiguo")).toHaveLength(2);
});

test("giving up is asked for, can be called off, and says so when it came too late", async () => {
  showReview({ status: "failed" });
  click(findButton("Descartar pendiente antiguo"));
  click(findButton("Conservar"));
  expect(readPage()).not.toContain("¿Descartar este pendiente?");

  click(findButton("Descartar pendiente antiguo"));
  // False stands for a discard that didn't go through. The question stays open after it, which is
  // why the same button can be pressed again further down.
  onDiscard.mockResolvedValue(false);
  await act(async () => click(findButton("Descartar este pendiente")));
  expect(onDiscard).toHaveBeenCalledWith("op-0");
  expect(document.querySelector("[role=alert]")?.textContent).toMatch(/^No se pudo descartar/);
  onDiscard.mockResolvedValue(true);
  await act(async () => click(findButton("Descartar este pendiente")));
  expect(document.querySelector("[role=alert]")).toBeNull();
  expect(readPage()).not.toContain("¿Descartar este pendiente?");
});

test("while one change is being given up, nothing else can be done", async () => {
  showReview({ status: "failed" }, { status: "failed" });
  click(findButton("Descartar pendiente antiguo"));
  // Takes over the promise's resolve, so the test can look at the page while the discard is still
  // running and then end it.
  let finish = (_isDiscarded: boolean) => {};
  onDiscard.mockReturnValue(
    new Promise<boolean>((resolve) => {
      finish = resolve;
    }),
  );
  click(findButton("Descartar este pendiente"));
  // `:disabled` also matches a button inside a disabled fieldset, whose own `disabled` property
  // would still read false.
  expect([...document.querySelectorAll("button")].filter((button) => !button.matches(":disabled"))).toEqual([]);
  await act(async () => finish(true));
  expect(findButton("Volver a enviar").matches(":disabled")).toBe(false);
});

test("a profile that has sent everything reads so", () => {
  showReview();
  expect(document.querySelector("[role=status]")?.textContent).toBe("No hay pendientes en este perfil.");
});
