/*
 * Renders the panel of voided sales in a test page and judges it by what a person meets there:
 * texts, button hints and what follows a click. Operations are built by createVoid and shown by
 * showPanel, while the last cases call the text function directly. The action mocks are shared
 * between the tests, so their calls are cleared before each one.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createOperation } from "../testing/createOperation";
import { LocalReversalsPanel } from "./LocalReversalsPanel";
import { getReversalNextActionText } from "./ReversalDetail";

const show = prepareTestPage();
const actions = { onRetry: vi.fn(), onMarkManualReview: vi.fn(), onCopyText: vi.fn(), onOpen99Envios: vi.fn() };

beforeEach(() => vi.clearAllMocks());

/**
 * The payload stands after the spread, so the fields can set a status or an id but can't replace
 * it. The second argument is the sale that was voided.
 */
const createVoid = (fields: object = {}, originalRecord: object = {}) =>
  createOperation({ type: "reversal", ...fields, payload: { type: "reversal", entityType: "sale", originalRecord } });

/**
 * A case's own props come after the usual ones and win over them. The text returned is the one
 * right after rendering, so a test that clicks has to read the body again.
 */
function showPanel(operations: ReturnType<typeof createVoid>[], props = {}): string {
  const usual = { isOpen: true, canManage: true, onClose: vi.fn(), onRefresh: vi.fn() };
  show(<LocalReversalsPanel {...usual} {...actions} {...props} operations={operations} />);
  return document.body.textContent ?? "";
}

test("a void that can't be undone here offers the carrier's guide, and no retry", () => {
  // The conflict takes the send button away, and the guide number brings in the carrier's texts
  // and the button that copies it.
  const guided = createVoid({ status: "conflict" }, { orderNumber: "QV-2", guideNumber: "99-001" });
  const text = showPanel([guided]);
  for (const part of ["Venta #QV-2", "Requiere revision manual", "Sin motivo registrado", "99Envios"]) {
    expect(text).toContain(part);
  }
  expect(text).not.toContain("Sincronizar ahora");
  click(findButton("Detalle"));
  const detail = document.body.textContent;
  for (const part of ["Revisa 99Envios antes de continuar.", "Revision 99Envios requerida", "canceled"]) {
    expect(detail).toContain(part);
  }
  click(findButton("Copiar guia"));
  expect(actions.onCopyText).toHaveBeenCalledWith("99-001", "Numero de guia copiado");
});

// With no fields the void can be sent as soon as there is a connection. The last case has failed
// with five retries counted, which is past the limit even though the device is online.
test.each([
  { fields: {}, props: {}, hint: "Sincronizar reverso", isEnabled: true },
  { fields: {}, props: { isOnline: false }, hint: "Sin conexion. Quorvi conserva el reverso local.", isEnabled: false },
  {
    fields: { status: "failed", retryCount: 5 },
    props: {},
    hint: "Supero el limite de reintentos seguros.",
    isEnabled: false,
  },
])("the button to send a void says: $hint", ({ fields, props, hint, isEnabled }) => {
  showPanel([createVoid(fields)], props);
  const button = findButton("Sincronizar ahora") as HTMLButtonElement;
  // The hint and the state are compared together, so a disabled button with the wrong reason fails
  // too.
  expect([button.title, !button.disabled]).toEqual([hint, isEnabled]);
});

test("what is chosen above the list is all that it shows, and who may not manage sees none of it", () => {
  const blocked = createVoid({ clientMutationId: "b", status: "conflict" }, { orderNumber: "QV-9" });
  showPanel([createVoid({}, { orderNumber: "QV-1" }), blocked]);
  click(findButton("Bloqueados"));
  expect(document.body.textContent).toContain("Venta #QV-9");
  expect(document.body.textContent).not.toContain("Venta #QV-1");
  // One void is blocked and the other has no failure, so this filter has nothing to list.
  click(findButton("Fallidos"));
  expect(document.body.textContent).toContain("No hay reversos en este filtro.");
  const refusal = showPanel([blocked], { canManage: false });
  expect(refusal).toContain("Tu perfil no tiene permiso para gestionar pendientes locales.");
  expect(refusal).not.toContain("Control local de reversos");
});

test.each([
  { fields: { status: "synced" }, text: "No necesita accion." },
  { fields: { status: "conflict" }, text: "No reintentar hasta resolver la causa." },
  { fields: { status: "failed" }, text: "Reintentar una vez revisado el error." },
  { fields: {}, text: "Sincronizar cuando haya conexion." },
])("the next step is: $text", ({ fields, text }) => {
  expect(getReversalNextActionText(createVoid(fields))).toBe(text);
  // Only the case without a status is asked again offline, where waiting takes the place of
  // sending.
  if (!("status" in fields)) expect(getReversalNextActionText(createVoid(), false)).toBe("Esperar conexion estable.");
});
