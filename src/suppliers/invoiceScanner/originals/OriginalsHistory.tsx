/*
 * Renders a collapsible list of stored invoice files with their status, from which further pages
 * can be loaded and files deleted. It keeps no state of its own: what it shows comes from the
 * `history` part of the scanner's store, and its buttons call the steps in historySteps, which
 * write progress, results and errors back there and so cause the next render. The buttons are
 * disabled while the shell is offline, but the user's rights are checked in those steps.
 */
import { Trash2 } from "lucide-react";
import { useStore } from "zustand";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { applyRestaurantWording } from "../scannerTexts";
import type { InvoiceScannerSource } from "../scanRequests";
import type { ScannerPartProps } from "../useInvoiceScanner";
import { deleteInvoiceOriginal, loadMoreInvoiceOriginals, toggleInvoiceOriginalsHistory } from "./historySteps";
import { formatOriginalDay, formatOriginalSize, getOriginalStatus } from "./originalTexts";

/** Lists the files of earlier invoices, for people who manage the scanner. */
export function OriginalsHistory({ scanner, shell }: ScannerPartProps) {
  // The selector returns the stored `history` object itself, so changes elsewhere in the store
  // don't trigger a render. Building a new object in the selector would look like a change to
  // zustand each time.
  const { isOpen, isLoading, error, sources, cursor, deletingId } = useStore(scanner.store, (state) => state.history);
  // The text for an empty list waits until loading has ended without an error, so a failed read
  // isn't shown as a store without originals. The error stands above the list and doesn't replace
  // it, because rows from earlier pages may still be there. While one deletion runs, all delete
  // buttons are disabled, but only the row whose id is in `deletingId` shows it as loading.
  return (
    <section aria-label="Historial de originales" className="flex flex-col gap-3 rounded-card border border-line p-3">
      <header className="grid grid-cols-[1fr_auto] items-center gap-x-3 gap-y-1">
        <h2 className="font-semibold">Historial de originales</h2>
        <QuorviSecondaryButton
          aria-expanded={isOpen}
          loading={isLoading}
          disabled={!shell.isOnline}
          onClick={() => toggleInvoiceOriginalsHistory(scanner)}
          className="@3xl:row-span-2"
        >
          {isOpen ? "Cerrar historial" : "Ver originales"}
        </QuorviSecondaryButton>
        <p className="col-span-2 text-muted text-small @3xl:col-span-1">
          Consulta puntual, sin sincronizacion en segundo plano. Los originales activos vencen al completar 24 meses.
        </p>
      </header>
      {isOpen && (
        <>
          {error && (
            <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
              {applyRestaurantWording(error, shell.restaurantMode)}
            </p>
          )}
          {sources.length === 0 && !isLoading && !error && (
            <EmptyPlace text="No hay originales registrados para esta tienda." />
          )}
          {sources.length > 0 && (
            <ul className="flex flex-col divide-y divide-line">
              {sources.map((source) => (
                <li key={source.sourceId} className="flex flex-wrap items-center gap-x-3 gap-y-2 py-2">
                  <OriginalSummary source={source} />
                  {getOriginalStatus(source).isActive ? (
                    <QuorviSecondaryButton
                      icon={Trash2}
                      loading={deletingId === source.sourceId}
                      disabled={!shell.isOnline || deletingId !== ""}
                      onClick={() => deleteInvoiceOriginal(scanner, source.sourceId)}
                    >
                      Eliminar original
                    </QuorviSecondaryButton>
                  ) : (
                    <QuorviStatusBadge label={getOriginalStatus(source).label} />
                  )}
                </li>
              ))}
            </ul>
          )}
          {cursor && (
            <QuorviSecondaryButton
              loading={isLoading}
              disabled={!shell.isOnline}
              onClick={() => loadMoreInvoiceOriginals(scanner)}
            >
              Cargar mas originales
            </QuorviSecondaryButton>
          )}
        </>
      )}
    </section>
  );
}

function OriginalSummary({ source }: { source: InvoiceScannerSource }) {
  const { contentType, sizeBytes, createdAt, expiresAt, cloudOcrUsed } = source;
  // Only an active original shows the day it expires. For the others the status label takes that
  // place, so a deleted file doesn't seem to be kept until some later day.
  const { isActive, label } = getOriginalStatus(source);
  return (
    <div className="min-w-0 grow basis-56">
      <p className="font-medium">
        {contentType || "Archivo de factura"} · {formatOriginalSize(sizeBytes)}
      </p>
      <p className="text-muted text-small">
        Creado: {formatOriginalDay(createdAt)} · Retencion: {isActive ? `hasta ${formatOriginalDay(expiresAt)}` : label}
      </p>
      {cloudOcrUsed && <p className="text-muted text-small">Se utilizo mejora OCR cloud.</p>}
    </div>
  );
}
