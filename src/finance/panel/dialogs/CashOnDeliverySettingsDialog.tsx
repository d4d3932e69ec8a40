/*
 * Offers one switch for the automatic discount and sends each change straight to the panel's
 * operation. The switch shows the value in the panel's settings and keeps no copy, so it follows
 * what is stored there and not the click itself.
 */
import { useState } from "react";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { FinancePanel } from "../financePanel";
import { toggleCashOnDeliveryAutoDiscount } from "../operations/cashOnDelivery";

/** Saves each change at once, and stays open meanwhile. */
export function CashOnDeliverySettingsDialog({ panel }: { panel: FinancePanel }) {
  // While this is true the switch is disabled and closing does nothing, so a second change cannot
  // overtake the first and the dialog stays until the operation has ended.
  const [isSaving, setIsSaving] = useState(false);
  const save = async (isEnabled: boolean) => {
    setIsSaving(true);
    await toggleCashOnDeliveryAutoDiscount(panel, isEnabled);
    setIsSaving(false);
  };
  return (
    <QuorviModal
      isOpen
      onClose={() => !isSaving && panel.show({ cashOnDeliveryForm: null })}
      title="Configurar contra entrega"
      maxWidth="sm:max-w-md"
      backLayerId="finance:cash-on-delivery-settings"
      backLayerPriority={950}
    >
      <QuorviSwitch
        label="Descontar envíos 99Envios automáticamente"
        description="Resta del saldo los pedidos con guía 99Envios que no sean contra entrega. Si el pedido se anula, el descuento se revierte automáticamente."
        checked={panel.shell.settings.cashOnDeliveryAutoDiscount99Envios}
        disabled={isSaving}
        onChange={({ target }) => void save(target.checked)}
      />
    </QuorviModal>
  );
}
