/*
 * Tests the file dialogs in a drawn page, from an imported file's review to a receipt's notice.
 * `Manager` holds the windows state and `openManager` returns a getter for the panel of the latest
 * draw, through which tests open and close windows. The receipt test replaces the canvas methods,
 * so it decides when each picture is finished, and `swipe` sends the pointer events that dismiss a
 * notice.
 */
import { act, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { changeDebtWindows, type DebtPanel } from "../debtPanel";
import { applyDebtPayment } from "../records/debtPayments";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import { buildDebtTransferFile } from "../sync/debtTransferFile";
import { openTestDebts } from "../testing/openTestDebts";
import { DebtFileDialogs } from "./DebtFileDialogs";

const draw = prepareTestPage();
beforeEach(() => localStorage.clear());

/** Stands in for the page of debts, which keeps the panel's state. */
function Manager({ opened, onDraw }: { opened: DebtPanel; onDraw: (panel: DebtPanel) => void }) {
  // The given windows count only at mounting; later changes stay in this state and do not reach
  // `opened`.
  const [windows, setWindows] = useState(opened.windows);
  // Records are read from the book while drawing, so a commit shows up at the next draw. The tests
  // cause one with `show` after committing.
  const panel: DebtPanel = {
    ...opened,
    records: opened.book.getRecords(),
    windows,
    show: (change) => setWindows((before) => changeDebtWindows(before, change)),
  };
  onDraw(panel);
  return <DebtFileDialogs panel={panel} />;
}

function openManager(opened: DebtPanel) {
  let panel = opened;
  const onDraw = (drawn: DebtPanel) => {
    panel = drawn;
  };
  // A new key mounts a fresh `Manager`, with its state taken from `opened` again. Without it, a
  // second call could keep the windows of the first.
  draw(<Manager key={Math.random()} opened={opened} onDraw={onDraw} />);
  // Returns a getter, because each draw makes a new panel and one kept from earlier would hold old
  // windows.
  return () => panel;
}

test("a file that was opened with Quorvi is reviewed once, before the page of debts opened or while it is open", () => {
  const { panel } = openTestDebts();
  const debt = normalizeFinanceDebt({ id: "rent", name: "Arriendo", principal: 500_000 }, "s2");
  const file = { filename: "deudas", text: JSON.stringify(buildDebtTransferFile([debt], "debts")) };
  // Left on the window before mounting, as for a file that arrived while the page of debts was not
  // there.
  window.__quorviPendingFinanceDebtImportFile = file;
  const getPanel = openManager(panel);
  expect(getPanel().windows.importReview?.filename).toBe("deudas");
  // The first mount has used up the waiting file, so a second one has nothing to review.
  expect(openManager(panel)().windows.importReview).toBeNull();

  window.__quorviPendingFinanceDebtImportFile = file;
  const getOpenPanel = openManager(panel);
  act(() => getOpenPanel().show({ importReview: null }));
  const detail = { ...file, filename: "más deudas" };
  // The same file arrives both as the waiting one and in the event. The event must also clear the
  // waiting one, or the next mount would review it again.
  window.__quorviPendingFinanceDebtImportFile = detail;
  act(() => void window.dispatchEvent(new CustomEvent("quorvi:finance-debt-import-file", { detail })));
  expect(getOpenPanel().windows.importReview?.filename).toBe("más deudas");
  expect(window.__quorviPendingFinanceDebtImportFile).toBeUndefined();
});

const getNotice = () => document.querySelector("[role=status]");

/** Drags the notice by this many pixels. */
function swipe(x: number, y: number): void {
  const notice = getNotice();
  const move = (type: string, clientX: number, clientY: number) =>
    act(() => {
      // A plain mouse event lacks `isPrimary` and `pointerId`, so they are added: the notice
      // ignores pointers that are not primary. `button` defaults to 0, which the notice requires
      // at the start.
      const event = new MouseEvent(type, { bubbles: true, clientX, clientY });
      notice?.dispatchEvent(Object.assign(event, { isPrimary: true, pointerId: 1 }));
    });
  move("pointerdown", 100, 100);
  move("pointermove", 100 + x, 100 + y);
  move("pointerup", 100 + x, 100 + y);
}

test("of two payments only the newer one's receipt is offered, until somebody swipes it away", async () => {
  // Holds the drawings back, so that the first picture can be finished after the second.
  const drawings: BlobCallback[] = [];
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(createPen());
  vi.spyOn(HTMLCanvasElement.prototype, "toBlob").mockImplementation((take) => void drawings.push(take));
  const { panel } = openTestDebts([{ id: "loan", name: "Banco", principal: 500_000, totalInstallments: 5 }]);
  const getPanel = openManager(panel);
  const pay = () => {
    panel.book.commit(panel.book.getRecords().map((record) => applyDebtPayment(record, { amount: 100_000 }, "s1")));
    // The first payment in the list is taken as the one just made.
    const [payment] = panel.book.getRecords()[0]?.payments ?? [];
    act(() => getPanel().show({ receipt: { debtId: "loan", paymentId: payment?.id ?? "" } }));
  };
  pay();
  // Callbacks before this index were requested before the second payment, so the two pictures can
  // be finished separately.
  const countFirst = drawings.length;
  pay();
  const finish = (from: number, to?: number) =>
    act(async () => {
      for (const take of drawings.slice(from, to)) take(new Blob(["PNG"]));
    });
  await finish(0, countFirst);
  // The first picture is done, but its notice has been replaced, so the second must still say that
  // it is preparing.
  expect(getNotice()?.textContent).toContain("Generando comprobante");
  await finish(countFirst);
  expect(getNotice()?.textContent).toContain("Comprobante listo");
  expect(findButton("Compartir").disabled).toBe(false);

  // The notice closes at a distance of 40 pixels: 39 is too short. The next swipe of 24 and 32 is
  // exactly 40 along the diagonal (576 + 1024 = 1600), and closes it.
  swipe(39, 0);
  expect(getNotice()).not.toBeNull();
  swipe(24, 32);
  expect(getNotice()).toBeNull();
  expect(getPanel().windows.receipt).toBeNull();
});

/** A canvas context that draws nothing. */
const createPen = () =>
  new Proxy({}, { get: () => () => undefined, set: () => true }) as unknown as CanvasRenderingContext2D;
