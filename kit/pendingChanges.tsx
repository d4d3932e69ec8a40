/*
 * Opens two dialogs over fixed sample operations, each from its own button and with its own open
 * flag. The reversals panel is handed the same five voids on each render, and its action callbacks
 * do nothing, so a retry or refresh there leaves the samples as they are. The review dialog reads
 * from state instead: a discard shortens the list, and the next render rebuilds the items from
 * what is left.
 */
import { useState } from "react";
import type { OutboxOperation } from "../src/local-first/outboxTypes";
import { LocalReversalsPanel } from "../src/local-first/sync-center/LocalReversalsPanel";
import QrPendingSyncReview from "../src/local-first/sync-center/QrPendingSyncReview";
import { buildSyncCenterItems } from "../src/local-first/sync-center/syncCenterItems";
import { createOperation } from "../src/local-first/testing/createOperation";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";

/**
 * Spreads `fields` before `payload`, so a caller sets the minute, status or error of a void but
 * can't replace the payload by accident. Only `originalRecord` varies inside the payload.
 */
const createVoid = (clientMutationId: string, fields: object, originalRecord: object) =>
  createOperation({
    clientMutationId,
    type: "reversal",
    ...fields,
    payload: {
      type: "reversal",
      entityType: "sale",
      originalStatus: "completed",
      targetStatus: "canceled",
      reason: "El cliente se arrepintió antes de salir",
      affectsStock: true,
      affectsFinance: true,
      originalRecord,
    },
  });

/**
 * One void for each situation that the panel has to tell apart. The first sets no status and so
 * takes the default of `createOperation`. Two are conflicts: one needs a manual review and has a
 * guide number, the other carries an error instead.
 */
const VOIDS: OutboxOperation[] = [
  createVoid("waits", { minute: 9 }, { orderNumber: "QV-260502-7K2M" }),
  createVoid("fails", { minute: 7, status: "failed", retryCount: 2, lastError: "timeout" }, { orderNumber: "QV-1" }),
  createVoid(
    "guide",
    { minute: 5, status: "conflict", requiresManualReview: true },
    { orderNumber: "QV-2", guideNumber: "99-001" },
  ),
  createVoid("refused", { minute: 3, status: "conflict", lastError: "stock-insufficient" }, { orderNumber: "QV-3" }),
  createVoid("done", { minute: 1, status: "synced" }, { orderNumber: "QV-4" }),
];

/**
 * The ids must differ, because a discard finds its change by `clientMutationId` alone.
 */
const CHANGES = [
  createOperation({ clientMutationId: "new", payload: { sale: { orderNumber: "QV-5" } } }),
  createOperation({
    clientMutationId: "old",
    status: "failed",
    lastError: "timeout",
    entityType: "customer",
    payload: { customer: { name: "Marta Lucía Restrepo" } },
  }),
];

/** Changes that haven't reached the cloud: voided sales, and changes that a staff device may discard. */
export function PendingChanges() {
  const [isPanelOpen, setIsPanelOpen] = useState(false);
  const [isReviewOpen, setIsReviewOpen] = useState(false);
  // Discards last only as long as this component: mounting it again brings both changes back.
  const [changes, setChanges] = useState(CHANGES);
  return (
    <section aria-label="Pendientes por subir" className="flex flex-wrap gap-2">
      <QuorviSecondaryButton onClick={() => setIsPanelOpen(true)}>Anulaciones sin conexión</QuorviSecondaryButton>
      <QuorviSecondaryButton onClick={() => setIsReviewOpen(true)}>Pendientes de un dispositivo</QuorviSecondaryButton>
      <LocalReversalsPanel
        isOpen={isPanelOpen}
        onClose={() => setIsPanelOpen(false)}
        operations={VOIDS}
        canManage
        onRefresh={() => {}}
        onRetry={() => {}}
        onMarkManualReview={() => {}}
        onOpen99Envios={() => {}}
        onCopyText={() => {}}
      />
      <QrPendingSyncReview
        isOpen={isReviewOpen}
        onClose={() => setIsReviewOpen(false)}
        items={buildSyncCenterItems({ outboxOperations: changes })}
        storeId="s1"
        profileId="caja"
        loading={false}
        onDiscard={async (id) => {
          // Discarding "new" leaves only "old". The answer is true in either case, even for an id
          // that isn't in the list.
          setChanges(changes.filter(({ clientMutationId }) => clientMutationId !== id));
          return true;
        }}
      />
    </section>
  );
}
