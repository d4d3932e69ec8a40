import { useEffect } from "react";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { getRestaurantOrderEntryCopy } from "../layout/orderEntryCopy";
import { getPosService } from "../sale/posDerived";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { TableServiceWindow } from "./openTableService";
import { SeatPicker } from "./SeatPicker";

/** Says what a restaurant's cart becomes: a ticket for the kitchen, or something that is paid now. */
export function ServiceHead() {
  const { sale } = usePosStores();
  const settings = usePosShell((shell) => shell.settings);
  const serviceMode = usePosSale((state) => state.serviceMode);
  // On a phone, the order itself needs the room.
  const isEmpty = usePosSale(({ cart }) => cart.length === 0);
  const { tableOrderAllowed, counterSaleAllowed, serviceBlocked, blockedReason } = getPosService(settings, serviceMode);
  const { tableServiceEnabled, counterServiceEnabled, sellerMode } = settings;
  const tableOrder = serviceMode === "table";
  useEffect(() => {
    if (tableOrderAllowed) void TableServiceWindow.loadAhead().catch(() => {});
  }, [tableOrderAllowed]);
  return (
    <header data-quorvi-pos-cart-header="true" className="flex flex-col gap-2 border-line border-b px-3 py-2">
      <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1">
        <div className="min-w-0">
          <h2 className="font-semibold">{getRestaurantOrderEntryCopy({ tableOrder, sellerMode }).workspace}</h2>
          <p className={`text-muted text-small ${isEmpty ? "" : "max-md:hidden"}`}>
            {tableOrder
              ? "El cobro se gestiona desde la cuenta de la mesa"
              : "Consumo entregado y cobro en una sola atención"}
          </p>
        </div>
        {!sellerMode && tableServiceEnabled && counterServiceEnabled && (
          <QuorviSegmentedControl
            aria-label="Tipo de atención"
            value={serviceMode}
            onChange={(mode) => sale.setState({ serviceMode: mode })}
            options={[
              { value: "table", label: "A mesa" },
              { value: "counter", label: "Cobro inmediato" },
            ]}
          />
        )}
      </div>
      <SeatPicker className="max-md:hidden" />
      {counterSaleAllowed && (
        <p className={`text-muted text-small ${isEmpty ? "" : "max-md:hidden"}`}>
          Úsalo solo para consumos ya entregados que no necesitan pasar por cocina. Registra el cobro inmediato y no
          crea una comanda en Operación.
        </p>
      )}
      {serviceBlocked && (
        <p className="rounded-control bg-warn-ground px-3 py-2 text-small text-warn">
          {blockedReason} Revisa Administración → Restaurante o los permisos del perfil.
        </p>
      )}
    </header>
  );
}
