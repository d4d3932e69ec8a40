/*
 * Checks that finances left open overnight move on to the new day without any change of data. The
 * page is replaced by a text with the day of the month, so the test sees whether the tab draws it
 * again.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import { mergeRowsIntoState } from "../../state/collections";
import { useSession } from "../../state/session";

vi.mock("../../../core/backend/backendAuth", () => ({ backendAuth: {} }));
// Its figures are for the day on which it is drawn.
vi.mock("../../../finance/FinancePage", () => ({ FinancePage: () => `Hoy es ${new Date().getDate()}` }));
const { default: FinancesTab } = await import("./FinancesTab");

const show = prepareTestPage();

test("finances that stay open past midnight show the new day, though nothing was sold yet", () => {
  // Months count from 0, so this is 5 March 2026 at 23:58. Just the clock and intervals are faked;
  // setTimeout stays real.
  vi.useFakeTimers({ toFake: ["Date", "setInterval", "clearInterval"], now: new Date(2026, 2, 5, 23, 58) });
  mergeRowsIntoState("stores", [{ id: "faro", businessType: "restaurant" }]);
  useSession.setState({
    activeStoreId: "faro",
    isOnline: false,
    selectedProfile: { id: "jairo", name: "Jairo", role: "master", storeId: "faro" },
  });
  show(<FinancesTab />);
  expect(document.body.textContent).toBe("Hoy es 5");
  // Five minutes lead to 00:03 on the 6th. act lets React apply the resulting update before the
  // text is read.
  act(() => vi.advanceTimersByTime(5 * 60_000));
  expect(document.body.textContent).toBe("Hoy es 6");
});
