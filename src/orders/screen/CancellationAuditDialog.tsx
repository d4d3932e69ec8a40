import type { Fields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { NamedProfile } from "../../sales/records/orderLabels";
import { CopyableOrderNumber } from "../../ui/feedback/CopyableText";
import type { ShowNotification } from "../../ui/feedback/notification";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { getOrderCancellationAudit } from "../cancellation/cancellationAudit";

interface CancellationAuditDialogProps {
  order: Fields;
  profiles: readonly NamedProfile[];
  showNotification: ShowNotification;
  onClose: () => void;
}

export function CancellationAuditDialog({ order, profiles, showNotification, onClose }: CancellationAuditDialogProps) {
  const { name, role, time, reason } = getOrderCancellationAudit(order, profiles);
  const lines = [
    ["Quién anuló:", name],
    ["Rol:", role],
    ["Fecha:", time ? new Date(time).toLocaleString() : "Sin fecha registrada"],
    ["Justificación:", reason],
  ];
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Auditoría de anulación"
      maxWidth="sm:max-w-md"
      zIndex="z-600"
      backLayerId="orders:cancel-audit"
      backLayerLabel="Auditoria de anulacion"
      backLayerPriority={940}
    >
      <p className="flex flex-wrap justify-between gap-x-3 font-semibold">
        Pedido anulado
        <CopyableOrderNumber
          value={firstText(order.orderNumber, order.id)}
          showNotification={showNotification}
          className="min-w-0 wrap-anywhere tabular-nums"
        />
      </p>
      <dl className="mt-3 flex flex-col gap-3">
        {lines.map(([label, text]) => (
          <div key={label}>
            <dt className="text-muted text-small">{label}</dt>
            <dd className="whitespace-pre-line break-words">{text}</dd>
          </div>
        ))}
      </dl>
    </QuorviModal>
  );
}
