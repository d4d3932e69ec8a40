/*
 * Switches 99Envios on or off for the cart and offers to remove a linked account. Switching on
 * takes two steps: the switch opens a notice about the country, and only its accept button changes
 * the value. Switching off takes effect in values at once. The removal stands apart from this, as
 * it depends on the store's connection and not on the switch.
 */
import { useState } from "react";
import { isEnvios99AccountConnected } from "../../shipping/account/envios99Connection";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";

type Envios99Props = SettingsSectionProps<{ envios99Enabled: boolean }>;

/** Whether the cart asks carriers for their prices through 99Envios, and the end of the store's account there. */
export function Envios99Settings(props: Envios99Props) {
  const { values, change, store, showNotification } = props;
  // Local to this block, because a notice that is open but not answered isn't a setting. Leaving
  // the page drops it and envios99Enabled stays as it was.
  const [isNoticeOpen, setNoticeOpen] = useState(false);
  // Reached from the accept button alone. It closes the notice, sets the value and then tells
  // where the account details are entered, since switching on doesn't link an account.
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
          // Switching on opens the notice and leaves the value false, so the switch, which is
          // bound to values, still shows off until the notice is accepted. Switching off closes a
          // notice that may be open.
          setNoticeOpen(target.checked);
          // Only the way off is written here. Writing true as well would make the notice
          // pointless, as cancelling it merely closes it.
          if (!target.checked) change({ envios99Enabled: false });
        }}
      />
      {isNoticeOpen && (
        <div role="alert" className="flex flex-col gap-3 rounded-control bg-warn-ground p-3">
          <p className="text-warn">Esta funcion solo esta disponible en Colombia, no funciona en otros paises.</p>
          <div className="flex flex-wrap justify-end gap-2 *:grow sm:*:grow-0">
            <QuorviSecondaryButton onClick={() => setNoticeOpen(false)}>Cancelar</QuorviSecondaryButton>
            <QuorviPrimaryButton onClick={confirmEnvios99Activation}>Aceptar</QuorviPrimaryButton>
          </div>
        </div>
      )}
      {isEnvios99AccountConnected(store.shipping99Connection) && <AccountRemoval {...props} />}
    </SettingsBlock>
  );
}

/** Removes the account at once, whether or not the settings are saved: it can't be undone here. */
function AccountRemoval({ setConfirmDialog, shipping }: Envios99Props) {
  // A click only asks for the dialog. The disconnect callback is handed over as its action without
  // being called, so nothing is removed by this click itself.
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
