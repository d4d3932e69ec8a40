import { MapPin, Phone } from "lucide-react";
import { useState } from "react";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { useClickGuard } from "../../ui/controls/useClickGuard";
import { FoldedSection } from "../../ui/FoldedSection";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { openWithoutReferrer } from "../../ui/openInNewWindow";
import { formatOperationTime } from "../operations/orderTexts";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import {
  type CourierAssignment,
  type DeliveryDetails,
  type DeliveryStep,
  describeWay,
  readDeliveryDetails,
} from "./deliveryDetails";

interface CourierPanelProps {
  order: RestaurantOrder;
  /** The order is being changed. */
  busy: boolean;
  onAssign?: (order: RestaurantOrder, assignment: CourierAssignment) => unknown;
  onClose: () => void;
}

/** Where a delivery goes, and who takes it along. */
export function RestaurantCourierPanel({ order, busy, onAssign, onClose }: CourierPanelProps) {
  const delivery = readDeliveryDetails(order);
  const { courierName, courierPhone, steps } = delivery;
  const { pending, handleClick: assign } = useClickGuard((assignment: CourierAssignment) =>
    onAssign?.(order, assignment),
  );
  const isBlocked = busy || pending;
  return (
    <QuorviModal
      isOpen
      title="Gestionar domicilio"
      backLayerId={`restaurant:delivery:${order.id || "order"}`}
      backLayerPriority={950}
      mobileFull
      allowTouchScroll
      onClose={isBlocked ? undefined : onClose}
      bodyClassName="flex flex-col gap-4"
    >
      <DeliverySummary order={order} delivery={delivery} />
      <CourierForm
        // The form begins anew if another device has sent somebody else.
        key={`${courierName}/${courierPhone}`}
        assigned={{ courierName, courierPhone }}
        isBlocked={isBlocked}
        onAssign={onAssign && assign}
      />
      {order.restaurantStatus === "dispatched" && (
        // Whoever sends deliveries off may have no right to void them, and sees no button for it.
        <p className="text-muted">Si nadie lo recibe, un administrador lo marca en el pedido como «No se entregó».</p>
      )}
      {steps.length > 0 && <DeliveryHistory steps={steps} />}
      <QuorviSecondaryButton onClick={onClose} disabled={isBlocked}>
        Cerrar
      </QuorviSecondaryButton>
    </QuorviModal>
  );
}

function DeliverySummary({ order, delivery }: { order: RestaurantOrder; delivery: DeliveryDetails }) {
  const { address, addressReference, mapUrl, dialString } = delivery;
  return (
    <section className="flex flex-col gap-3">
      <div className="flex flex-wrap items-start justify-between gap-2">
        <div className="min-w-0">
          <h3 className="font-bold text-title">{order.customerName || "Destinatario"}</h3>
          <p className="text-muted">Pedido {order.orderNumber || order.id}</p>
        </div>
        <QuorviStatusBadge tone={delivery.courierName ? "info" : "warning"} label={delivery.statusLabel} />
      </div>
      <div className="text-input">
        <p className="font-semibold">
          {[address || "Dirección no disponible", addressReference].filter(Boolean).join(" · ")}
        </p>
        {delivery.phone && <p>{delivery.phone}</p>}
        <p className="text-muted tabular-nums">{describeWay(delivery)}</p>
      </div>
      <div className="grid grid-cols-2 gap-2">
        <QuorviSecondaryButton icon={MapPin} disabled={!mapUrl} onClick={() => openWithoutReferrer(mapUrl)}>
          Abrir mapa
        </QuorviSecondaryButton>
        <QuorviSecondaryButton
          icon={Phone}
          disabled={!dialString}
          onClick={() => window.location.assign(`tel:${dialString}`)}
        >
          Llamar
        </QuorviSecondaryButton>
      </div>
    </section>
  );
}

interface CourierFormProps {
  assigned: CourierAssignment;
  isBlocked: boolean;
  onAssign?: (assignment: CourierAssignment) => unknown;
}

const SHORTEST_NAME = 2;

function CourierForm({ assigned, isBlocked, onAssign }: CourierFormProps) {
  const [name, setName] = useState(assigned.courierName);
  const [phone, setPhone] = useState(assigned.courierPhone);
  const courierName = name.trim();
  return (
    <CheckedForm
      onSubmit={() => onAssign?.({ courierName, courierPhone: phone.trim() })}
      className="flex flex-col gap-3 rounded-card border border-line p-3"
    >
      <div>
        <h3 className="font-semibold">Domiciliario responsable</h3>
        <p className="text-muted">Debe quedar asignado antes de marcar Despachado.</p>
      </div>
      <QuorviTextField
        label="Nombre"
        required
        maxLength={100}
        placeholder="Ej. Wilmar Castaño"
        value={name}
        onChange={({ target }) => setName(target.value)}
      />
      <QuorviTextField
        label="Teléfono interno (opcional)"
        type="tel"
        maxLength={40}
        placeholder="Ej. 300 000 0000"
        value={phone}
        onChange={({ target }) => setPhone(target.value)}
      />
      <QuorviPrimaryButton
        type="submit"
        loading={isBlocked}
        disabled={!onAssign || courierName.length < SHORTEST_NAME}
        className="min-h-14 text-input"
      >
        {assigned.courierName ? "Actualizar asignación" : "Asignar domiciliario"}
      </QuorviPrimaryButton>
    </CheckedForm>
  );
}

function DeliveryHistory({ steps }: { steps: readonly DeliveryStep[] }) {
  return (
    <FoldedSection title="Historial de entrega">
      <ul className="flex flex-col gap-2">
        {steps.map(({ id, label, who, at }) => (
          <li key={id}>
            <span className="block font-medium">{label}</span>
            <span className="text-muted">{[who, formatOperationTime(at)].filter(Boolean).join(" · ")}</span>
          </li>
        ))}
      </ul>
    </FoldedSection>
  );
}
