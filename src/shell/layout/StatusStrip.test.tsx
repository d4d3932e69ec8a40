import { expect, test, vi } from "vitest";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { nothingToSync, type SyncStatus } from "../state/syncStatus";
import { StatusStrip } from "./StatusStrip";

const show = prepareTestPage();

interface Situation {
  page?: string;
  isOnline?: boolean;
  status?: Partial<SyncStatus>;
  refreshStep?: string;
}

function showStrip({ page = "pos", isOnline = true, status, refreshStep }: Situation, handlers = {}): string {
  const shown = { page, isOnline, refreshStep, isRestaurant: false, status: { ...nothingToSync, ...status } };
  show(<StatusStrip {...shown} {...handlers} />);
  return document.body.textContent ?? "";
}

test.each<Situation & { says: string }>([
  { says: "" },
  { refreshStep: "", says: "Actualizando datos · preparando" },
  { status: { pendingCount: 3, isSlow: true }, says: "Conexión lenta, sincronizando... · 3 pendiente(s)" },
  {
    status: { pendingCount: 3, isSlow: true, syncIssueCount: 1 },
    says: "1 dato(s) no se están sincronizando. Permanecen guardados localmente.",
  },
  { isOnline: false, status: { pendingCount: 2 }, says: "Sin conexion · 2 pendiente(s)" },
])("says “$says”", ({ says, ...situation }) => {
  expect(showStrip(situation)).toBe(says);
});

test("without a network the explanation can be hidden, and returns the next time", () => {
  expect(showStrip({ isOnline: false })).toContain("Quorvi usará los datos locales disponibles.");
  click(findButton("Ocultar"));
  expect(document.body.textContent).toBe("Sin conexion");
  showStrip({});
  expect(showStrip({ isOnline: false })).toContain("Quorvi usará los datos locales disponibles.");
});

test("the room of a strip that has gone stays until another page opens, or somebody puts it away", () => {
  const slow = { status: { pendingCount: 1, isSlow: true } };
  showStrip(slow);
  expect(showStrip({ status: { pendingCount: 1 } })).toBe("Sincronizando... · 1 pendiente(s) · Ocultar");
  expect(showStrip({})).toBe("Todo sincronizado · Ocultar");
  expect([showStrip({ page: "orders" }), showStrip({})]).toEqual(["", ""]);
  showStrip(slow);
  showStrip({});
  click(findButton("Todo sincronizado · Ocultar"));
  expect(document.body.textContent).toBe("");
});

test("what waits can be looked at by whoever may decide about it", () => {
  const open = vi.fn();
  const reversals = { active: 2, manualReview: 1 };
  showStrip({ isOnline: false, status: { reversals } }, { onOpenSyncCenter: open });
  click(findButton("1 requiere revision"));
  showStrip({ status: { syncIssueCount: 1 } }, { onReview: open });
  click(findButton("Revisar"));
  expect(open).toHaveBeenCalledTimes(2);
});
