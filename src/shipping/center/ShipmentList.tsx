/*
 * Renders the store's recent shipments as a list that can be searched. The orders are first
 * reduced to the latest ones with a shipment, and the search then filters that result, so it can't
 * find older parcels. Each row offers the same actions and hands the chosen one to the parent,
 * which does the work. `isBusy` disables the buttons of all rows together, because the parent runs
 * one action at a time.
 */
import { useMemo, useState } from "react";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText } from "../../core/rules/text";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { SearchInput } from "../../ui/controls/SearchInput";
import { EmptyPlace, showAll } from "../../ui/EmptyPlace";
import type { ShipmentAction } from "./centerActions";
import { findShipments, listRecentShipments, type RecentShipment } from "./recentShipments";

interface ShipmentListProps {
  orders: readonly StoreRow[];
  isBusy: boolean;
  onAction: (action: ShipmentAction, shipment: RecentShipment) => void;
}

/** Lists the latest shipments, with what can be done about each at its carrier. */
export function ShipmentList({ orders, isBusy, onAction }: ShipmentListProps) {
  const [search, setSearch] = useState("");
  // Filtering and sorting the orders is repeated only for a new `orders` array, not for each
  // letter typed in the search. An array that is changed in place would go unnoticed.
  const recent = useMemo(() => listRecentShipments(orders), [orders]);
  // A blank search returns `recent` itself. When nothing is shown, `recent.length` tells the
  // reason: with 0 the store has no shipments, while with 5 the search matched none of them and
  // the list offers to clear it.
  const shown = findShipments(recent, search);
  return (
    <SettingsBlock title="Envíos recientes" text="Tus últimos 100 pedidos con guía.">
      <SearchInput
        label="Buscar envíos"
        placeholder="Pedido, guía o proveedor"
        value={search}
        onSearch={setSearch}
        // "Enter" would otherwise submit the settings around this field.
        onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
      />
      {shown.length ? (
        <ul aria-label="Envíos recientes" className="flex flex-col">
          {shown.map((shipment) => (
            <ShipmentRow
              key={shipment.order.id}
              shipment={shipment}
              isBusy={isBusy}
              onAction={(action) => onAction(action, shipment)}
            />
          ))}
        </ul>
      ) : (
        <EmptyPlace
          text={
            recent.length
              ? "No hay envíos que coincidan con la búsqueda."
              : "Todavía no hay envíos con guía en esta tienda."
          }
          action={recent.length > 0 && showAll(() => setSearch(""))}
        />
      )}
    </SettingsBlock>
  );
}

/**
 * `as const` keeps the literal types. As plain strings, these actions wouldn't fit
 * `ShipmentAction` and the call in the row wouldn't compile.
 */
const ACTIONS = [
  { action: "track", label: "Actualizar" },
  { action: "label", label: "Etiqueta" },
  { action: "cancel", label: "Cancelar" },
] as const;

interface ShipmentRowProps {
  shipment: RecentShipment;
  isBusy: boolean;
  /**
   * The list has already bound the row's shipment, so the row passes on just the action.
   */
  onAction: (action: ShipmentAction) => void;
}

function ShipmentRow({ shipment: { order, shipping }, isBusy, onAction }: ShipmentRowProps) {
  // Each of these may be empty. A parcel with none of them reads "Guía en preparación · Proveedor
  // · Sin estado".
  const { guideNumber, providerName, statusText } = shipping;
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 border-line py-3 not-first:border-t">
      <div className="min-w-0 flex-1 basis-60">
        <p className="font-medium">Pedido {firstText(order.orderNumber, order.id)}</p>
        <p className="break-words text-muted text-small tabular-nums">
          {`${guideNumber || "Guía en preparación"} · ${providerName || "Proveedor"} · ${statusText || "Sin estado"}`}
        </p>
      </div>
      <div className="flex grow gap-2 *:grow sm:grow-0">
        {ACTIONS.map(({ action, label }) => (
          <QuorviSecondaryButton
            key={action}
            className="max-sm:px-2!"
            disabled={isBusy}
            onClick={() => onAction(action)}
          >
            {label}
          </QuorviSecondaryButton>
        ))}
      </div>
    </li>
  );
}
