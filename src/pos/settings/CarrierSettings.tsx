import { useState } from "react";
import { SettingsBlock } from "../../admin/settings/SettingsFields";
import type { SettingsSectionProps } from "../../admin/settings/settingsSection";
import { toFields } from "../../core/rules/cloudValues";
import { isColombiaStore } from "../../core/rules/storeCountry";
import { isEnvios99AccountConnected } from "../../shipping/account/envios99Connection";
import { ShippingConnectorCards } from "../../shipping/connectors/ConnectorCards";
import type { ShippingValues } from "../../shipping/settings/shippingSettings";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";

type CarrierSettingsProps = SettingsSectionProps<ShippingValues & { countryCode: string }>;

/** Whose accounts the store sends its parcels with. */
export function CarrierSettings(props: CarrierSettingsProps) {
  const { values, store, showNotification, shipping, onSectionSelect } = props;
  const isConnected = isEnvios99AccountConnected(store.shipping99Connection);
  const openConnector = ({ id }: { id: string }) => {
    // The shipping centre takes the keys of all others.
    if (id !== "99envios") onSectionSelect("envios");
    else if (isConnected) showNotification("La cuenta 99Envios ya esta conectada.");
    else shipping.onConnectEnvios99Account();
  };
  return (
    <>
      <SettingsBlock
        title="Proveedores de envio"
        text="Conecta cuentas propias. La transportadora cobra el flete; Quorvi organiza la operacion."
      >
        <ShippingConnectorCards
          countryCode={values.countryCode}
          flags={store.shippingFeatureFlags}
          connections={{
            ...toFields(store.shippingConnectionsSummary),
            "99envios": { connected: isConnected },
          }}
          onSelect={openConnector}
        />
      </SettingsBlock>
      {isColombiaStore(values.countryCode) && <Envios99Block {...props} isConnected={isConnected} />}
    </>
  );
}

function Envios99Block(props: CarrierSettingsProps & { isConnected: boolean }) {
  const { values, change, isConnected, showNotification } = props;
  const [isNoticeOpen, setNoticeOpen] = useState(false);
  const confirmEnvios99Activation = () => {
    setNoticeOpen(false);
    change({ envios99Enabled: true });
    showNotification(
      "Ahora puedes usar 99Envios. Entra a Carrito y veras la opcion de cotizar envio en la parte superior; alli podras ingresar tus datos de cuenta de 99Envios o crear una.",
    );
  };
  return (
    <SettingsBlock title="99Envios">
      <QuorviSwitch
        label="Activar envios a traves de 99Envios"
        description="Activa este proveedor dentro de Quorvi Envíos y muestra su cotización en el carrito."
        checked={values.envios99Enabled}
        onChange={({ target }) => {
          setNoticeOpen(target.checked);
          if (!target.checked) change({ envios99Enabled: false });
        }}
      />
      {isNoticeOpen && (
        <div role="alert" className="flex flex-col gap-3 rounded-control bg-warn-ground p-3">
          <p className="text-warn">Esta funcion solo esta disponible en Colombia, no funciona en otros paises.</p>
          <div className="flex flex-wrap justify-end gap-2 *:grow sm:*:grow-0">
            <QuorviSecondaryButton onClick={() => setNoticeOpen(false)}>Cancelar</QuorviSecondaryButton>
            <QuorviPrimaryButton themed={false} onClick={confirmEnvios99Activation}>
              Aceptar
            </QuorviPrimaryButton>
          </div>
        </div>
      )}
      {isConnected && <AccountRemoval {...props} />}
    </SettingsBlock>
  );
}

function AccountRemoval({ setConfirmDialog, shipping }: CarrierSettingsProps) {
  const remove = () =>
    setConfirmDialog({
      title: "Eliminar cuenta de 99Envios",
      msg: "¿Desconectar 99Envios? Las guías existentes conservarán su historial.",
      confirmText: "Eliminar",
      loadingText: "Eliminando cuenta...",
      keepOpenWhileRunning: true,
      action: shipping.onDisconnectEnvios99Account,
    });
  return (
    <div className="flex flex-col gap-3 border-line border-t pt-3">
      <p className="text-muted text-small">La cuenta vinculada esta guardada cifrada en Quorvi para esta tienda.</p>
      <QuorviSecondaryButton className="self-start" onClick={remove}>
        Eliminar cuenta de 99Envios
      </QuorviSecondaryButton>
    </div>
  );
}
