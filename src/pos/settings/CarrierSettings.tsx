/*
 * Shows the carriers' connector cards for the country in the form's values, and decides where a
 * chosen card leads. The states come from the store's summary of connections, except that of
 * 99envios: it is set after the summary is spread, so the store's own connection record decides.
 */
import { toFields } from "../../core/rules/cloudValues";
import { isEnvios99AccountConnected } from "../../shipping/account/envios99Connection";
import { ShippingConnectorCards } from "../../shipping/connectors/ConnectorCards";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";

/** Whose accounts the store sends its parcels with. */
export function CarrierSettings(props: SettingsSectionProps<{ countryCode: string }>) {
  const { values, store, showNotification, shipping, onSectionSelect } = props;
  const isConnected = isEnvios99AccountConnected(store.shipping99Connection);
  // Only "99envios" is connected from here; any other id opens the section "envios". If the
  // account is already connected, a notice is shown and no second connection is started.
  const openConnector = ({ id }: { id: string }) => {
    // The shipping centre takes the keys of all others.
    if (id !== "99envios") onSectionSelect("envios");
    else if (isConnected) showNotification("La cuenta 99Envios ya esta conectada.");
    else shipping.onConnectEnvios99Account();
  };
  return (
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
  );
}
