/*
 * Opens, extends and deletes from the history of stored invoice files. Before a request, a step
 * checks the store for a running one of its kind and the shell for connection and rights; then it
 * marks itself as running, calls the backend and removes the mark in `finally`. Failures become
 * text in `history.error` and aren't thrown, so the buttons needn't handle the promise.
 */
import { describeScannerFailure } from "../scannerFailures";
import { getScannerRights } from "../scannerRights";
import { CLOSED_HISTORY, getCurrentSourceId, type InvoiceScanner, type OriginalsHistoryState } from "../scannerState";
import { getScanScope, type InvoiceScannerSource } from "../scanRequests";

/** The number of originals that are read at once. They are only read when a manager opens the list. */
const PAGE_SIZE = 25;

export async function toggleInvoiceOriginalsHistory(scanner: InvoiceScanner): Promise<void> {
  const { isOpen, isLoading } = scanner.store.getState().history;
  // Closing needs no connection or rights and keeps the rows. They show again on reopening until
  // the new first page replaces them.
  if (isOpen) return changeHistory(scanner, { isOpen: false });
  if (isLoading || !mayManageNow(scanner)) return;
  changeHistory(scanner, { isOpen: true });
  await readPage(scanner, "", "No se pudo consultar el historial de originales privados.");
}

export async function loadMoreInvoiceOriginals(scanner: InvoiceScanner): Promise<void> {
  const { cursor, isLoading } = scanner.store.getState().history;
  if (!cursor || isLoading || !mayManageNow(scanner)) return;
  await readPage(scanner, cursor, "No se pudo cargar la siguiente pagina del historial.");
}

async function readPage(scanner: InvoiceScanner, cursor: string, fallback: string): Promise<void> {
  const shell = scanner.getShell();
  changeHistory(scanner, { isLoading: true, error: "" });
  try {
    const page = await shell.backendClient.listSources<InvoiceScannerSource>({
      ...getScanScope(shell),
      pageSize: PAGE_SIZE,
      ...(cursor && { cursor }),
    });
    // The list is read after the request, so a deletion that finished meanwhile keeps its mark. An
    // original that is already listed is skipped: with a and b listed, a page of b and c adds only
    // c.
    const listed = cursor ? scanner.store.getState().history.sources : [];
    const known = new Set(listed.map(({ sourceId }) => sourceId));
    const added = (page.sources ?? []).filter(({ sourceId }) => !known.has(sourceId));
    changeHistory(scanner, { sources: [...listed, ...added], cursor: page.nextCursor?.trim() ?? "" });
  } catch (failure) {
    // A failed first page empties the list, while a failed later one keeps rows and cursor, so
    // that the same page can be requested again.
    const emptied = cursor ? {} : { sources: CLOSED_HISTORY.sources, cursor: "" };
    changeHistory(scanner, { ...emptied, error: describeScannerFailure(failure, fallback) });
  } finally {
    changeHistory(scanner, { isLoading: false });
  }
}

export async function deleteInvoiceOriginal(scanner: InvoiceScanner, sourceId: string): Promise<void> {
  const { store, getShell } = scanner;
  if (!sourceId || store.getState().history.deletingId || !mayManageNow(scanner)) return;
  const shell = getShell();
  changeHistory(scanner, { deletingId: sourceId, error: "" });
  try {
    await shell.backendClient.deleteSource({ ...getScanScope(shell), sourceId });
    const { sources } = store.getState().history;
    // The row stays in the list with a new status, which replaces its delete button with a label.
    const markDeleted = (source: InvoiceScannerSource) =>
      source.sourceId === sourceId ? { ...source, status: "deleted" } : source;
    changeHistory(scanner, { sources: sources.map(markDeleted) });
    const state = store.getState();
    if (getCurrentSourceId(state) === sourceId) store.setState({ isOriginalDeleted: true });
    // If the invoice is still under review, its file is sent again when it is needed.
    if (state.original?.sourceId === sourceId) store.setState({ original: null });
  } catch (failure) {
    changeHistory(scanner, { error: describeScannerFailure(failure, "No se pudo eliminar este original privado.") });
  } finally {
    changeHistory(scanner, { deletingId: "" });
  }
}

function mayManageNow({ getShell }: InvoiceScanner): boolean {
  const { actorProfile, restaurantMode, isOnline } = getShell();
  return isOnline && getScannerRights(actorProfile, restaurantMode).manageOriginals;
}

function changeHistory({ store }: InvoiceScanner, change: Partial<OriginalsHistoryState>): void {
  // zustand merges only the top level of the state, so the other fields of `history` must be
  // copied here or they would be lost.
  store.setState(({ history }) => ({ history: { ...history, ...change } }));
}
