/*
 * Shows the reversals that still sit in the outbox in a modal: counters over the whole queue,
 * chips to filter by, and a card for each operation that passes the chosen filter. The operations
 * and the callbacks come from the parent, while the panel keeps just the chosen filter and the
 * opened operation. Counters, filtering and order are worked out from `operations` at each render,
 * so a refresh by the parent shows up without any copying into state. Without `canManage` a
 * refusal takes the place of both list and detail.
 */
import { RefreshCw } from "lucide-react";
import { useState } from "react";
import { FilterChip } from "../../ui/controls/FilterChip";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { ScreenLoading } from "../../ui/ScreenLoading";
import type { OutboxOperation } from "../outboxTypes";
import { ReversalDetail, type ReversalDetailActions } from "./ReversalDetail";
import { ReversalOperationCard } from "./ReversalOperationCard";
import {
  filterReversalOperations,
  REVERSAL_SYNC_FILTER_OPTIONS,
  type ReversalSyncFilter,
  sortReversalOperations,
  summarizeReversalQueue,
} from "./reversalQueue";
import { SyncCounters } from "./SyncCounters";

/**
 * Whatever the detail needs as a callback has to be handed to this panel too. These props are
 * gathered in `actions` and spread into the detail, while a card gets only onRetry and
 * onMarkManualReview.
 */
interface LocalReversalsPanelProps extends ReversalDetailActions {
  isOpen: boolean;
  onClose: () => void;
  operations: readonly OutboxOperation[];
  isOnline?: boolean;
  /**
   * Left out, this counts as false, so a caller that forgets it gets the refusal and not the list.
   */
  canManage?: boolean;
  loading?: boolean;
  /** The void that is being sent again. */
  retryingId?: string;
  onRefresh: () => unknown;
}

/** What was voided without a connection, until the cloud knows of it. It deletes nothing and cancels no guide. */
export function LocalReversalsPanel({
  isOpen,
  onClose,
  operations,
  isOnline = true,
  canManage = false,
  loading = false,
  retryingId = "",
  onRefresh,
  ...actions
}: LocalReversalsPanelProps) {
  // Closing goes straight to the parent's onClose and resets nothing here: the filter is still
  // chosen at the next opening if the parent keeps the panel mounted.
  const [filter, setFilter] = useState<ReversalSyncFilter>("all");
  // As it was when somebody opened it: the list goes on changing beneath.
  const [selected, setSelected] = useState<OutboxOperation | null>(null);
  // Counted over all operations and not over `shown`, so the numbers don't move when another chip
  // is pressed.
  const { active, pending, failed, manualReview, blocked, synced } = summarizeReversalQueue(operations);
  const shown = sortReversalOperations(filterReversalOperations(operations, filter));
  // Compared by id and not by object: `selected` may be older than the object now in the list, and
  // its detail still has to show that a retry is running.
  const isRetrying = ({ clientMutationId }: OutboxOperation) => clientMutationId === retryingId;

  // The detail stands outside the branch that draws the list, so it stays open when a filter or a
  // reload takes its card away. It asks for canManage once more, so it goes when that permission
  // does.
  return (
    <QuorviModal isOpen={isOpen} onClose={onClose} title="Pendientes locales" mobileFull maxWidth="sm:max-w-3xl">
      {canManage ? (
        <div className="flex flex-col gap-4">
          <div className="flex flex-wrap items-start justify-between gap-3">
            <div className="min-w-0 flex-1 basis-64">
              <h3 className="font-semibold">Control local de reversos</h3>
              <p className="text-muted text-small">
                Estas anulaciones siguen en este dispositivo hasta que lleguen a la nube. Las guías de 99Envios no se
                cancelan desde aquí.
              </p>
            </div>
            <QuorviSecondaryButton icon={RefreshCw} loading={loading} onClick={onRefresh}>
              Actualizar
            </QuorviSecondaryButton>
          </div>
          <SyncCounters
            counters={[
              ["Activos", active],
              ["Pendientes", pending],
              ["Fallidos", failed],
              ["Revision", manualReview],
              ["Bloqueados", blocked],
              ["Recientes", synced],
            ]}
          />
          <div className="flex gap-2 overflow-x-auto sm:flex-wrap">
            {REVERSAL_SYNC_FILTER_OPTIONS.map(({ value, label }) => (
              <FilterChip key={value} aria-pressed={value === filter} onClick={() => setFilter(value)}>
                {label}
              </FilterChip>
            ))}
          </div>
          {loading && <ScreenLoading label="Cargando pendientes locales..." />}
          {!loading && shown.length === 0 && (
            <EmptyPlace title="No hay reversos en este filtro." text="Prueba con otro filtro." />
          )}
          {!loading && shown.length > 0 && (
            <ul aria-label="Reversos" className="flex flex-col gap-3">
              {shown.map((operation) => (
                <ReversalOperationCard
                  key={operation.clientMutationId}
                  operation={operation}
                  isOnline={isOnline}
                  isRetrying={isRetrying(operation)}
                  onSelect={setSelected}
                  onRetry={actions.onRetry}
                  onMarkManualReview={actions.onMarkManualReview}
                />
              ))}
            </ul>
          )}
        </div>
      ) : (
        <p>Tu perfil no tiene permiso para gestionar pendientes locales.</p>
      )}
      {canManage && selected && (
        <ReversalDetail
          {...actions}
          operation={selected}
          isOnline={isOnline}
          isRetrying={isRetrying(selected)}
          onClose={() => setSelected(null)}
        />
      )}
    </QuorviModal>
  );
}
