/*
 * Shows one void from the outbox in a modal and offers what can be done about it. The state, risk
 * signals and retry decision are worked out from the operation by the helpers of reversalQueue on
 * each render, so nothing is held here. The state colours the banner and takes part in choosing
 * the advice, the 99Envios signal adds the panel for the guide, and the decision opens or locks
 * the sync button. Each press goes to a callback of the parent; the modal neither sends nor stores
 * anything itself.
 */
import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { STATE_TONES, STATUS_TONES } from "../../ui/controls/statusTones";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { OutboxOperation } from "../outboxTypes";
import { DetailField } from "./DetailField";
import { formatSyncCenterDate } from "./formatSyncCenterDate";
import { getReversalReason, ReversalRiskChips } from "./ReversalOperationCard";
import {
  countAttempts,
  getReversalEntityLabel,
  getReversalReference,
  getReversalRetryDecision,
  getReversalRiskSignals,
  getReversalStatusLabel,
  getReversalSyncState,
} from "./reversalQueue";

/**
 * The first match wins, so the order is the rule: a void that has arrived asks for nothing, and a
 * 99Envios signal then outranks manual review, a block and the network. Being offline is asked
 * before the failed state: a failed void without that signal reads "Esperar conexion estable."
 * while isOnline is false and "Reintentar una vez revisado el error." when it is true. A caller
 * that leaves isOnline out gets the online wording.
 */
export function getReversalNextActionText(operation: OutboxOperation, isOnline = true): string {
  const state = getReversalSyncState(operation);
  if (state === "synced") return "No necesita accion.";
  if (getReversalRiskSignals(operation).envios99) return "Revisa 99Envios antes de continuar.";
  if (state === "manual_review") return "Resolver manualmente y conservar evidencia.";
  if (state === "blocked") return "No reintentar hasta resolver la causa.";
  if (!isOnline) return "Esperar conexion estable.";
  return state === "failed" ? "Reintentar una vez revisado el error." : "Sincronizar cuando haya conexion.";
}

/**
 * What the parent does for the modal. The results of these callbacks are ignored here, so whatever
 * comes of them is for the parent to show.
 */
export interface ReversalDetailActions {
  onRetry: (operation: OutboxOperation) => unknown;
  onMarkManualReview: (operation: OutboxOperation) => unknown;
  /** Missing where no address of the portal is set. */
  onOpen99Envios?: () => void;
  onCopyText: (text: string, message: string) => unknown;
}

interface ReversalDetailProps extends ReversalDetailActions {
  operation: OutboxOperation;
  isOnline: boolean;
  isRetrying: boolean;
  onClose: () => void;
}

/** All that the device knows of one void. */
export function ReversalDetail({ operation, isOnline, isRetrying, onClose, ...actions }: ReversalDetailProps) {
  const label = getReversalStatusLabel(operation);
  // One decision serves both the lock and the tooltip of the button below, so they can't disagree.
  // An empty reason becomes undefined, which leaves the title out.
  const decision = getReversalRetryDecision(operation, { isOnline });
  return (
    <QuorviModal isOpen onClose={onClose} title="Detalle del reverso" zIndex="z-310" maxWidth="sm:max-w-xl">
      <div className="flex flex-col gap-4">
        <div className={`rounded-card px-4 py-3 ${STATUS_TONES[STATE_TONES[getReversalSyncState(operation)]]}`}>
          <p className="font-semibold">{label}</p>
          <p className="text-small">{getReversalNextActionText(operation, isOnline)}</p>
        </div>
        <ReversalRiskChips operation={operation} />
        <ReversalFields operation={operation} />
        {getReversalRiskSignals(operation).envios99 && <GuideReview operation={operation} {...actions} />}
        {getReversalSyncState(operation) === "failed" && (
          <QuorviSecondaryButton onClick={() => actions.onMarkManualReview(operation)}>
            Marcar para revision manual
          </QuorviSecondaryButton>
        )}
        <ModalActions>
          <QuorviSecondaryButton onClick={onClose}>Cerrar</QuorviSecondaryButton>
          <QuorviPrimaryButton
            disabled={!decision.allowed || isRetrying}
            loading={isRetrying}
            title={decision.reason || undefined}
            onClick={() => actions.onRetry(operation)}
          >
            {isRetrying ? "Sincronizando..." : "Sincronizar ahora"}
          </QuorviPrimaryButton>
        </ModalActions>
      </div>
    </QuorviModal>
  );
}

function ReversalFields({ operation }: { operation: OutboxOperation }) {
  // The payload is read as loose fields, and some of them have a second source: the local date
  // falls back to the operation's own creation time, the profile to its profile id and the target
  // status to `canceled`.
  const payload = toFields(operation.payload);
  const { guideNumber, providerRef } = getReversalRiskSignals(operation);
  // A flag missing from the payload reads "No", the same as a false one.
  const describe = (isAffected: unknown) => (isAffected ? "Si" : "No");
  return (
    <dl className="grid grid-cols-2 gap-x-4 gap-y-3">
      <DetailField label="Tipo" value={getReversalEntityLabel(operation)} />
      <DetailField label="Documento" value={getReversalReference(operation)} />
      <DetailField label="Estado original" value={firstText(payload.originalStatus)} />
      <DetailField label="Estado objetivo" value={firstText(payload.targetStatus, "canceled")} />
      <DetailField
        label="Fecha local"
        value={formatSyncCenterDate(firstText(payload.localAppliedAt, operation.createdAtLocal))}
      />
      <DetailField label="Perfil" value={firstText(toFields(payload.audit).profileName, operation.profileId)} />
      <DetailField label="Motivo" value={getReversalReason(operation)} />
      <DetailField label="Stock afectado" value={describe(payload.affectsStock)} />
      <DetailField label="Finanzas afectadas" value={describe(payload.affectsFinance)} />
      <DetailField label="Summaries afectados" value={describe(payload.affectsSummaries)} />
      <DetailField label="Idempotency key" value={operation.idempotencyKey} />
      <DetailField label="Intentos" value={countAttempts(operation)} />
      <DetailField label="Ultimo error" value={operation.lastError} />
      <DetailField label="Guide number" value={guideNumber} />
      <DetailField label="Provider ref" value={providerRef} />
    </dl>
  );
}

type GuideReviewProps = Pick<ReversalDetailActions, "onOpen99Envios" | "onCopyText"> & { operation: OutboxOperation };

/** A guide was bought, and only the carrier can take it back. */
function GuideReview({ operation, onOpen99Envios, onCopyText }: GuideReviewProps) {
  // Without a guide number or a reference its copy button isn't drawn, so an empty text is never
  // copied.
  const { guideNumber } = getReversalRiskSignals(operation);
  const reference = getReversalReference(operation);
  return (
    <section className="flex flex-col gap-2 rounded-card border border-line p-4">
      <h3 className="font-semibold">Revision 99Envios requerida</h3>
      <p className="text-small">
        Quorvi no cancelara guias automaticamente. Revisa el portal y confirma manualmente que hacer con este pedido.
      </p>
      <div className="flex flex-wrap gap-2">
        {onOpen99Envios && <QuorviSecondaryButton onClick={onOpen99Envios}>Abrir portal</QuorviSecondaryButton>}
        {guideNumber && (
          <QuorviSecondaryButton onClick={() => onCopyText(guideNumber, "Numero de guia copiado")}>
            Copiar guia
          </QuorviSecondaryButton>
        )}
        {reference && (
          <QuorviSecondaryButton onClick={() => onCopyText(reference, "Documento copiado")}>
            Copiar pedido
          </QuorviSecondaryButton>
        )}
      </div>
    </section>
  );
}
