/*
 * Tests the trash actions against a faked cloud client and a faked sign-in, while the store, the
 * session check and the error texts are the real ones. A helper builds a fresh store with its
 * actions for each test and collects the messages shown and the questions asked. The tests then
 * run the actions in the order a person would: inspect, confirm and delete, or load, restore and
 * confirm the overwrite. They also cover failed deletions, the lock that lets one operation run at
 * a time, and a session with the wrong uid.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { ConfirmRequest } from "../../../ui/feedback/GlobalConfirmDialog";

/**
 * Mock factories are hoisted above the imports, so the object they return has to be hoisted as
 * well. Otherwise it would not exist yet when a factory reads it.
 */
const client = vi.hoisted(() => ({
  developerInspectAccountDeletion: vi.fn(),
  developerDeleteAccountData: vi.fn(),
  developerListAccountTrash: vi.fn(),
  developerRestoreAccountTrash: vi.fn(),
}));
vi.mock("../../../core/backend/backendClients", () => ({ accountDataClient: client }));
// These are plain functions and not mocks, so the reset before each test leaves the signed-in user
// in place.
vi.mock("../../../core/backend/backendAuth", () => {
  const currentUser = { uid: "maker", isAnonymous: false, getIdToken: async () => "token" };
  return { backendAuth: { currentUser, authStateReady: async () => {} } };
});
const { createAccountTrash, createAccountTrashActions } = await import("./accountTrash");

const eva = { uid: "eva", email: "eva@quorvi.test" };
/**
 * Only some fields are given. The reader of entries fills in the others, with 0 for the counts and
 * false for the expiry flag.
 */
const backup = { id: "t1", ownerUid: "eva", accountEmail: "eva@quorvi.test" };
const idle = { hasRealUsage: false, sales: 0, orders: 0, publicOrders: 0, finances: 0 };
const busy = { hasRealUsage: true, sales: 3, orders: 2, publicOrders: 1, finances: 4 };
const CONSEQUENCE =
  "Se eliminarán los datos activos de eva@quorvi.test sin tocar otras cuentas y quedarán restaurables durante 45 días.";

beforeEach(() => {
  // Also drops answers that were queued for one call, so that none is left over for the next test.
  // It clears the default answer too, which is why the listing is set again right after it.
  vi.resetAllMocks();
  client.developerListAccountTrash.mockResolvedValue({ items: [backup] });
  // A failed operation writes a warning to the console, which would clutter the output of the
  // tests that make one fail.
  vi.spyOn(console, "warn").mockImplementation(() => {});
});

/**
 * The faked session belongs to "maker", so any other uid given here makes the session check
 * refuse.
 */
function open(makerUid = "maker") {
  const trash = createAccountTrash();
  const said: string[] = [];
  const asked: ConfirmRequest[] = [];
  const onAccountDeleted = vi.fn();
  const refreshDirectory = vi.fn(async () => {});
  const actions = createAccountTrashActions(trash, {
    makerUid,
    showNotification: (message) => said.push(message),
    setConfirmDialog: (request) => asked.push(request),
    onAccountDeleted,
    refreshDirectory,
  });
  // Takes the first entry at the moment of the call, so the trash must have been loaded before.
  // The cast is there because the list could be empty as far as the types know.
  const restore = (overwrite?: boolean) =>
    actions.restoreAccountFromTrash(trash.getState().entries[0] as never, overwrite);
  return { trash, said, asked, onAccountDeleted, refreshDirectory, restore, ...actions };
}

// The three cases are no activity, activity, and activity that was counted only in part. The first
// waits 5 seconds and the others 10, and the last one must say "al menos" before its 10000 sales.
test.each([
  {
    usage: idle,
    title: "Eliminar cuenta y enviar a papelera",
    waitSeconds: 5,
    msg: `No se detectaron ventas ni movimientos reales. ${CONSEQUENCE}`,
  },
  {
    usage: busy,
    title: "Cuenta con actividad registrada",
    waitSeconds: 10,
    msg: `Se detectó actividad: 3 ventas, 2 pedidos, 1 pedidos públicos y 4 movimientos financieros. ${CONSEQUENCE}`,
  },
  {
    usage: { ...busy, sales: 10_000 },
    isPartial: true,
    title: "Cuenta con actividad registrada",
    waitSeconds: 10,
    msg: `Se detectó actividad: al menos 10000 ventas, 2 pedidos, 1 pedidos públicos y 4 movimientos financieros. ${CONSEQUENCE}`,
  },
])("$title: nobody deletes an account before they have read what it has", async ({ usage, isPartial, ...question }) => {
  client.developerInspectAccountDeletion.mockResolvedValue({ usage, isPartial });
  client.developerDeleteAccountData.mockResolvedValue({ status: "completed" });
  const office = open();
  await office.inspectClientAccountDeletion(eva);
  expect(office.asked).toMatchObject([{ ...question, keepOpenWhileRunning: true }]);
  // Inspecting must end in a question. The deletion may start only from the action of that
  // question.
  expect(client.developerDeleteAccountData).not.toHaveBeenCalled();

  // Calls the action directly, as the dialog would after its wait. It must resolve to true, the
  // sign that the deletion is done.
  expect(await office.asked[0]?.action?.()).toBe(true);
  const request = { ownerUid: "eva", acknowledgeUsage: usage.hasRealUsage };
  // Matches in part, since the request also carries a confirmation word and a random part that
  // differs from run to run.
  expect(client.developerDeleteAccountData.mock.calls).toMatchObject([[request]]);
  expect(office.said).toEqual(["Cuenta eliminada y respaldada en la papelera durante 45 días"]);
  expect(office.onAccountDeleted).toHaveBeenCalledOnce();
  expect(office.refreshDirectory).toHaveBeenCalledOnce();
  // The deletion resolves without waiting for the reload, so the new list has to be waited for.
  await vi.waitFor(() => expect(office.trash.getState().entries).toHaveLength(1));
  // The reload in the background must not open the trash, and the lock must be free again.
  expect(office.trash.getState()).toMatchObject({ isOpen: false, operationKey: "" });
});

test("a deletion that fails keeps the question open, and the next attempt is a request of its own", async () => {
  const details = { reason: "store_deletion_in_progress" };
  // Three ways to fail: an answer that is not "completed", an error with a known reason, and an
  // error with just a code. The first and last name their code in the message, while the known
  // reason has a sentence of its own.
  client.developerDeleteAccountData
    .mockResolvedValueOnce({ status: "running" })
    .mockRejectedValueOnce({ code: "functions/aborted", details })
    .mockRejectedValueOnce({ code: "functions/internal" });
  const office = open();
  // The attempts run one after the other. Each must release the lock, or the next would be turned
  // away before it reached the cloud.
  for (let attempt = 0; attempt < 3; attempt++) expect(await office.deleteClientAccount(eva, idle)).toBe(false);
  expect(office.said).toEqual([
    "No se pudo borrar la cuenta (delete-failed)",
    "Esta tienda ya se está eliminando de forma segura. Espera a que termine antes de intentarlo otra vez.",
    "No se pudo borrar la cuenta (functions/internal)",
  ]);
  // A set drops duplicates, so a size of 3 shows that no request id was used twice.
  expect(new Set(client.developerDeleteAccountData.mock.calls.map(([{ requestId }]) => requestId)).size).toBe(3);
  expect(office.onAccountDeleted).not.toHaveBeenCalled();
});

test("an account that has stores again is asked about, by their number, before they give way", async () => {
  client.developerRestoreAccountTrash
    .mockResolvedValueOnce({ status: "conflict", conflict: { currentStoreCount: 2 } })
    .mockResolvedValueOnce({ status: "restored" });
  const office = open();
  await office.loadAccountTrash({ open: true });
  await office.restore();
  const msg =
    "La cuenta eva@quorvi.test tiene 2 tienda(s) nueva(s). Si continúas, sus datos actuales se eliminarán y serán reemplazados por el respaldo seleccionado.";
  expect(office.asked).toMatchObject([{ title: "La cuenta volvió a tener datos", msg, waitSeconds: 10 }]);
  // A conflict is a question and not a result, so neither a success nor a failure may be told yet.
  expect(office.said).toEqual([]);

  // Confirming repeats the restore for the same entry, this time with the overwrite allowed.
  await office.asked[0]?.action?.();
  expect(client.developerRestoreAccountTrash.mock.calls).toEqual([
    [{ trashId: "t1", overwrite: false }],
    [{ trashId: "t1", overwrite: true }],
  ]);
  expect(office.said).toEqual(["Cuenta restaurada correctamente"]);
  expect(office.refreshDirectory).toHaveBeenCalledOnce();
});

test("while an account is restored, no other is restored, inspected or deleted", async () => {
  let answer = (_: unknown) => {};
  // The promise stays open until the test calls its resolver, which holds the restore in the
  // middle of its work.
  client.developerRestoreAccountTrash.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const office = open();
  await office.loadAccountTrash();
  const running = office.restore();
  // The session is checked before the request goes out, so the call does not happen at once.
  await vi.waitFor(() => expect(client.developerRestoreAccountTrash).toHaveBeenCalledOnce());
  await Promise.all([office.restore(), office.inspectClientAccountDeletion(eva)]);
  expect(await office.deleteClientAccount(eva, idle)).toBe(false);
  // An answer without the status "restored" ends the restore as a failure. The single message
  // expected below therefore comes from it, and shows that the calls that were turned away said
  // nothing.
  answer({});
  await running;
  expect(client.developerRestoreAccountTrash).toHaveBeenCalledOnce();
  expect(client.developerInspectAccountDeletion).not.toHaveBeenCalled();
  expect(office.said).toEqual(["No se pudo restaurar la cuenta"]);
});

test("for a session that isn't the maker's, nothing is asked of the cloud", async () => {
  const office = open("somebody else");
  await office.loadAccountTrash();
  await office.inspectClientAccountDeletion(eva);
  const refusal = "No se pudo validar la sesión de Firebase. Espera unos segundos e intenta nuevamente.";
  // One refusal comes from loading and one from inspecting, as both check the session before they
  // ask for anything.
  expect(office.said).toEqual([refusal, refusal]);
  for (const request of Object.values(client)) expect(request).not.toHaveBeenCalled();
});
