/*
 * Shows one change in a modal: a banner in the tone of its status, its fields, the technical
 * report as JSON and the actions. The item and the report arrive ready from the parent, and
 * isRestaurant goes to the helpers that word the module, operation and entity. The retry decision
 * is worked out again on each render from the item and the network, and everything pressed goes to
 * the parent's callbacks.
 */
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { STATE_TONES, STATUS_TONES } from "../../ui/controls/statusTones";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { DetailField } from "./DetailField";
import { formatSyncCenterDate } from "./formatSyncCenterDate";
import type { SyncCenterItemActions } from "./SyncCenterItemCard";
import { getSyncCenterRetryDecision, type SyncCenterItem } from "./syncCenterItems";
import { getEntityLabelForMode, getModuleLabelForMode, getOperationLabelForMode } from "./syncCenterTexts";
import type { buildSyncFailureTechnicalReport } from "./syncReport";

/**
 * The callbacks come from the item card's own interface, so card and detail take the same ones.
 * The report's type follows what its builder returns, and the type-only import leaves that module
 * out at run time.
 */
interface SyncCenterDetailProps extends SyncCenterItemActions {
  item: SyncCenterItem;
  report: ReturnType<typeof buildSyncFailureTechnicalReport>;
  isOnline: boolean;
  /**
   * Locks the retry button, whereas isRetrying sets its wording and loading look. With isSending
   * true and isRetrying false the button is locked but still reads "Reintentar".
   */
  isSending: boolean;
  isRetrying: boolean;
  isRestaurant: boolean;
  onClose: () => void;
}

/** All that the device knows of one change. */
export function SyncCenterDetail(props: SyncCenterDetailProps) {
  const { item, report, isOnline, isSending, isRetrying, isRestaurant, onClose, ...actions } = props;
  const decision = getSyncCenterRetryDecision(item, { isOnline });
  // Asks for a retry first just where the change belongs to inventory and its report has no
  // diagnostic yet: an inventory item with diagnosticAvailable false gets the hint, an item of
  // another module doesn't. The hint sits within the folded technical details, above the JSON.
  const needsDiagnostic = item.module === "inventory" && !report.diagnosticAvailable;
  return (
    <QuorviModal isOpen onClose={onClose} title="Detalle del pendiente" zIndex="z-310" maxWidth="sm:max-w-xl">
      <div className="flex flex-col gap-4">
        <div className={`rounded-card px-4 py-3 ${STATUS_TONES[STATE_TONES[item.status]]}`}>
          <p className="font-semibold">{item.statusLabel}</p>
          <p>{item.humanMessage}</p>
        </div>
        <dl className="grid grid-cols-2 gap-x-4 gap-y-3">
          <DetailField label="Modulo" value={getModuleLabelForMode(item.module, isRestaurant)} />
          <DetailField label="Operacion" value={getOperationLabelForMode(item.operation, isRestaurant)} />
          <DetailField label="Entidad" value={getEntityLabelForMode(item, isRestaurant)} />
          <DetailField label="Creado" value={formatSyncCenterDate(item.createdAt)} />
          <DetailField label="Actualizado" value={formatSyncCenterDate(item.updatedAt)} />
          <DetailField label="Intentos" value={item.attempts} />
          <DetailField label="Riesgo" value={item.riskCode || "bajo"} />
          <DetailField label="Fuente" value={item.source} />
          <DetailField label="Ultimo error" value={item.lastError} />
          <DetailField label="Id local" value={item.id} />
        </dl>
        <details className="rounded-control bg-surface-2 px-3 py-2">
          <summary className="min-h-7 cursor-pointer font-medium">Ver detalles técnicos</summary>
          {needsDiagnostic && (
            <p className="mt-2">
              Reintenta este pendiente para capturar las diferencias exactas de stock y luego copia el reporte técnico.
            </p>
          )}
          <pre className="wrap-anywhere mt-2 whitespace-pre-wrap text-small">{JSON.stringify(report, null, 2)}</pre>
        </details>
        {(item.status === "failed" || item.lastError) && (
          <div className="flex flex-wrap gap-2">
            {item.status === "failed" && (
              <QuorviSecondaryButton onClick={() => actions.onMarkManualReview(item)}>
                Marcar revision manual
              </QuorviSecondaryButton>
            )}
            {item.lastError && (
              <QuorviSecondaryButton onClick={() => actions.onCopyReport(item)}>
                Copiar reporte técnico
              </QuorviSecondaryButton>
            )}
          </div>
        )}
        <ModalActions>
          <QuorviSecondaryButton onClick={onClose}>Cerrar</QuorviSecondaryButton>
          <QuorviPrimaryButton
            disabled={!decision.allowed || isSending}
            loading={isRetrying}
            title={decision.reason || undefined}
            onClick={() => actions.onRetryItem(item)}
          >
            {isRetrying ? "Sincronizando..." : "Reintentar"}
          </QuorviPrimaryButton>
        </ModalActions>
      </div>
    </QuorviModal>
  );
}
