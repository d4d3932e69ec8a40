import { afterEach, expect, test, vi } from "vitest";
import { trackFirestoreWrite } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { quorviLogger } from "../../core/diagnostics/quorviLogger";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { setActiveTab } from "../state/navigation";
import { useDebugSummary } from "./debugSummary";
import { useDiagnosticCopy } from "./diagnosticCopy";

const show = prepareTestPage();

afterEach(() => {
  localStorage.clear();
  vi.restoreAllMocks();
});

function Shell() {
  useDebugSummary();
  useDiagnosticCopy();
  return null;
}

test("the report that an error copies tells which page was open, and what support has counted", () => {
  for (const name of ["error", "groupCollapsed", "table", "info"] as const) vi.spyOn(console, name).mockReturnValue();
  const writeText = vi.fn().mockResolvedValue(undefined);
  vi.stubGlobal("navigator", { clipboard: { writeText } });
  localStorage.setItem("QUORVI_DEBUG_FIRESTORE", "true");
  show(<Shell />);
  setActiveTab("inventory");
  trackFirestoreWrite({ module: "inventory" });
  quorviLogger.error("No se guardó el producto");

  const report = JSON.parse(writeText.mock.calls[0]?.[0]);
  expect(report.context).toMatchObject({ source: "auto-error-banner", activeTab: "inventory" });
  expect(report.debugSummary).toMatchObject({ totalWrites: 1, writeTotals: [{ module: "inventory" }] });
  expect(report.debugSummary.recentEvents).toHaveLength(1);

  show(null);
  expect(window.quorviFirestoreDebugSummary).toBeUndefined();
});
