/*
 * Lets a store turn on shipping quotes in the checkout and choose which carriers are tried, in
 * order of priority. It keeps no state of its own: the values come from the payment settings, and
 * each choice goes back through their change function, which redraws the block. The three selects
 * depend on one another, since a slot opens only after the one before it is filled and a carrier
 * can be chosen just once. Notes about a missing warehouse or unmeasured products appear only
 * while quoting is on.
 */
import { carrierBrands } from "../../shipping/carrierBrands";
import { UnmeasuredNote } from "../../shipping/settings/UnmeasuredNote";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import type { StoreGoods } from "../../store-settings/settingsSection";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { CARRIER_SLOTS, setCarrierPriority } from "./checkoutSettings";
import type { PaymentSettings } from "./usePaymentSettings";

/**
 * The goods are needed only for the note about products without measurements. The warehouse flag
 * doesn't lock anything, it just decides whether the warning is shown.
 */
interface CarrierPrioritiesProps {
  payments: PaymentSettings;
  hasWarehouse: boolean;
  goods: StoreGoods;
}

/** The settings of the carriers that deliver orders from the catalog. */
export function CarrierPriorities({ payments, hasWarehouse, goods }: CarrierPrioritiesProps) {
  // Without canManage, the switch and the selects are disabled but still show their values.
  const { settings, change, canManage } = payments;
  const { shipping99Enabled, carrierPriorities } = settings;
  return (
    <SettingsBlock
      title="Envio automatico con 99Envios"
      text="La cuenta 99Envios de la tienda debe estar vinculada correctamente. Medidas completas para cada producto."
    >
      <QuorviSwitch
        label="Cotizar en el checkout"
        description="El valor declarado minimo vigente es $60.000."
        checked={shipping99Enabled}
        disabled={!canManage}
        onChange={({ target }) => change({ shipping99Enabled: target.checked })}
      />
      {shipping99Enabled && !hasWarehouse && (
        <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-small text-warn">
          Falta la ciudad de tu bodega: sin ella ningún cliente recibe una tarifa de envío. Complétala en Carrito,
          Dirección de Bodega.
        </p>
      )}
      {shipping99Enabled && <UnmeasuredNote products={goods.products} onOpen={goods.onOpenUnmeasured} />}
      <p className="text-muted text-small">
        El cliente vera una sola tarifa. Quorvi intentara la prioridad 1, luego la 2 y la 3. Si dejas solo la primera,
        esa transportadora sera exclusiva y el envio se marcara como no disponible cuando no cotice.
      </p>
      <div className="grid gap-3 sm:grid-cols-3">
        {CARRIER_SLOTS.map((slot) => {
          // Slots count from 0 and people count from 1, so slot 0 is shown as Prioridad 1. The
          // number is also part of the layer id, which keeps the three selects apart.
          const number = slot + 1;
          // Keeps the priorities free of gaps while choosing. With a carrier in slot 0 only, slot
          // 1 is open and slot 2 is disabled. Slot 0 has nothing before it, so this never blocks
          // it.
          const isAfterEmpty = slot > 0 && !carrierPriorities[slot - 1];
          // The slot itself is left out, or the carrier already chosen in it would be disabled in
          // its own list. Carriers are compared by their label, which is also the value of each
          // option, so a changed label no longer matches priorities stored under the old one.
          const isTaken = (label: string) => carrierPriorities.some((name, other) => other !== slot && name === label);
          return (
            <LabelledField key={slot} label={`Prioridad ${number}`}>
              <QuorviSelect
                ariaLabel={`Prioridad ${number}`}
                modalTitle={`Transportadora prioridad ${number}`}
                backLayerId={`catalog-payments:carrier-priority-${number}`}
                value={carrierPriorities[slot] ?? ""}
                disabled={!canManage || !shipping99Enabled || isAfterEmpty}
                options={[
                  { value: "", label: "Sin prioridad" },
                  ...carrierBrands.map(({ label }) => ({ value: label, label, disabled: isTaken(label) })),
                ]}
                onChange={(carrier) =>
                  change({ carrierPriorities: setCarrierPriority(carrierPriorities, slot, carrier) })
                }
              />
            </LabelledField>
          );
        })}
      </div>
    </SettingsBlock>
  );
}
