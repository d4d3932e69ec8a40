/*
 * Renders the sync center into a test page and checks what a person can read and press there. The
 * operations pass through the real buildSyncCenterItems first, so most tests cover the whole way
 * from an outbox record to a text or a button. The callbacks in `actions` are shared between the
 * tests and their recorded calls are wiped before each one. findItems is also tested by itself,
 * without a page.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createOperation } from "../testing/createOperation";
import LocalSyncCenter, { findItems, type LocalSyncCenterProps } from "./LocalSyncCenter";
import { buildOfflineReadinessReport } from "./offlineReadiness";
import { buildSyncCenterItems } from "./syncCenterItems";

const show = prepareTestPage();

const actions = {
  onClose: vi.fn(),
  onChangeView: vi.fn(),
  onRefresh: vi.fn(),
  onRefreshData: vi.fn(),
  onRetryItem: vi.fn(),
  onRetryAll: vi.fn(),
  onMarkManualReview: vi.fn(),
  onOpenReversals: vi.fn(),
  onCopyText: vi.fn(),
  onExport: vi.fn(),
  // A report asks for this context when it is copied and when a detail is drawn. The one given
  // here has no diagnostic to offer.
  getExportContext: () => ({ readDiagnostic: () => null }),
  renderRemedies: () => null,
};
/**
 * Starting point for a view that narrows nothing; a test spreads it and replaces the one field it
 * is about.
 */
const everything = { status: "all", module: "all", search: "" } as const;

// The mocks live as long as the module, so without this a check such as toHaveBeenCalledOnce would
// also count the calls of earlier tests.
beforeEach(() => {
  vi.clearAllMocks();
  // An observer that never calls back: whatever watches sizes can be mounted, but hears of no
  // change.
  class NoObserver {
    observe = vi.fn();
    disconnect = vi.fn();
  }
  vi.stubGlobal("ResizeObserver", NoObserver);
});

/**
 * Each entry replaces fields of a default operation. Ids follow the place in the array, so the
 * first becomes op-0 and r0 and two rows don't share an id unless a test asks for it. The props
 * are spread last and win over the defaults. The text returned is that of the whole body.
 */
function showCenter(operations: object[], props: Partial<LocalSyncCenterProps> = {}): string {
  const made = operations.map((fields, index) =>
    createOperation({ clientMutationId: `op-${index}`, entityId: `r${index}`, ...fields }),
  );
  // Read before the items are made, because both the items and the component need it. With two
  // different values, a row could speak of a network that the header says is missing.
  const isOnline = props.isOnline ?? true;
  const items = buildSyncCenterItems({ outboxOperations: made, isOnline });
  show(
    <LocalSyncCenter
      {...actions}
      storeId="s1"
      items={items}
      view={everything}
      isOnline={isOnline}
      canManage={true}
      restaurantMode={false}
      loading={false}
      syncing={false}
      retryingId=""
      localDataCounts={{}}
      nativeLiveUpdateStatus={null}
      readiness={buildOfflineReadinessReport({})}
      backups={{ backupStatus: null, offlinePreparationState: {} }}
      cloudSyncRecoveryState={{ running: false, lastAt: "", lastResult: "", failures: [] }}
      {...props}
    />,
  );
  return document.body.textContent ?? "";
}

const getButton = (name: string) => findButton(name) as HTMLButtonElement;

test("two thousand changes can be looked through on a phone: only those in sight are drawn", () => {
  showCenter(Array(2_000).fill({}));
  // Of 2,000 rows that can be sent again the button counts 50, the limit set by MOST_RETRIED.
  expect(getButton("Reintentar 50").disabled).toBe(false);
  expect(document.querySelectorAll("article").length).toBeLessThan(50);
});

test("what the report for support found is told in a shopkeeper's words", () => {
  const text = showCenter([]);
  expect(text).toContain("No hay nada por enviar a la nube.");
  expect(text).not.toMatch(/cach|outbox|firestore/i);
});

test("without a network each change says that it waits, and can't be sent", () => {
  const text = showCenter([{}], { isOnline: false });
  expect(text).toContain("Esperando conexion para subir.");
  const retries = [...document.querySelectorAll("button")].filter(({ textContent }) => textContent === "Reintentar");
  // The first is the header's button, which drops its number when nothing can be retried, and the
  // second is the card's. Only the latter is asked for its title.
  expect(retries.map(({ disabled }) => disabled)).toEqual([true, true]);
  expect(retries[1]?.title).toBe("Sin conexion. Tus datos siguen guardados en este dispositivo.");
});

test("a change that failed too often goes to a person, with a report that names nobody", () => {
  const lastError = "timeout";
  const payload = { sale: { orderNumber: "QV-1", clientName: "Marta" } };
  showCenter([{ status: "failed", retryCount: 5, lastError, payload }]);
  click(getButton("Reporte"));
  // The callback gets the report as JSON text and the message for the person. A last error of
  // "timeout" has to come out as the category "network", while the client's name in the payload
  // must not come out at all.
  const [report = "", message] = actions.onCopyText.mock.lastCall ?? [];
  expect([JSON.parse(report).outcome.errorCategory, message]).toEqual(["network", "Reporte técnico copiado"]);
  expect(report).not.toContain("Marta");
  // Looked for inside the cards only, so a button with the same text elsewhere on the page can't
  // be pressed by mistake.
  const review = [...document.querySelectorAll("article button")].find(({ textContent }) => textContent === "Revision");
  click(review as HTMLElement);
  expect(actions.onMarkManualReview).toHaveBeenCalledOnce();
  click(getButton("Detalle"));
  expect(document.body.textContent).toContain("Detalle del pendiente");
});

test("a restaurant finds its changes by its own words", () => {
  const operation = createOperation({ entityType: "customer", payload: { customer: { name: "Marta" } } });
  const items = buildSyncCenterItems({ outboxOperations: [operation] });
  const view = { ...everything, search: "comensal" };
  // The word isn't in the customer's record and matches only through the search text added for
  // restaurants. Being equal to `items` also proves that this added text doesn't stay on the rows
  // returned.
  expect(findItems(items, view, true)).toEqual(items);
  expect(findItems(items, view, false)).toEqual([]);
});

test("who may not manage the store sees none of it, and no button does nothing", () => {
  const refusal = showCenter([{}], { canManage: false });
  expect(refusal).toContain("Tu perfil no tiene permiso para gestionar la sincronizacion local.");
  expect(refusal).not.toContain("Todo queda guardado");
  // Managing is allowed again here, but the `backups` given by showCenter hold no callback, so no
  // button for an export of them may be drawn.
  expect(showCenter([])).not.toContain("Exportar backup");
});

test("while something is on its way, no change can be sent again", () => {
  showCenter([{}], { syncing: true });
  // The header's button carries a number here, because the row itself could be retried. The
  // optional digits let the pattern match both that one and the plain one on the card.
  const retries = [...document.querySelectorAll("button")].filter(({ textContent }) =>
    /^Reintentar( \d+)?$/.test(textContent),
  );
  expect(retries.map(({ disabled }) => disabled)).toEqual([true, true]);
});

test("what a recovery couldn't read is named", () => {
  const failures = [{ module: "sales" }, { module: "critical-boot" }];
  const cloudSyncRecoveryState = { running: false, lastAt: "", lastResult: "partial", failures };
  // There are two names for two failures: "sales" reads "ventas", and "critical-boot" reads
  // "tienda y permisos", so the "y" belongs to the second name.
  expect(showCenter([], { cloudSyncRecoveryState })).toContain(
    "No se pudo recuperar de la nube: ventas, tienda y permisos.",
  );
});
