/*
 * Lets a restaurant switch home delivery on or off and copy the link to its delivery menu. The
 * state of the switch, its lock and its patch all come from the shared service-mode rules, with
 * the hub passed in as the stored settings. The text under the switch tells either why it is
 * locked or how delivery will be charged.
 */
import { Copy } from "lucide-react";
import { describeMissingService } from "../../../core/rules/outsideServices";
import { isServiceConnected } from "../../../core/settings/connectedServices";
import { SettingsBlock } from "../../../store-settings/SettingsFields";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import { writeClipboardText } from "../../../ui/feedback/clipboard";
import { buildDeliveryMenuLink } from "../../menuParams";
import type { RestaurantTaskProps } from "../hub/restaurantHub";
import { findSwitchLock, switchCapability, takesOrders } from "../serviceModes";

/**
 * Worked out once, when the module loads, so it doesn't follow a service that is connected later.
 */
const withoutPrices = isServiceConnected("maps")
  ? "La preferencia queda lista; Quorvi mantendrá protegido el pedido hasta verificar Maps y el servicio."
  : `${describeMissingService("maps")} Acuerdas el valor del domicilio con cada cliente.`;

/** Whether guests can order from home, and the address that leads them to it. */
export function DeliveryChannelTask({ hub }: RestaurantTaskProps) {
  const { restaurant, catalogId, server, updateRestaurant, showNotification } = hub;
  const isOn = takesOrders(restaurant, "delivery");
  // Asked only while delivery is on, so a lock can't keep anybody from switching it on. Where it
  // is false or empty, the description falls through to the promise.
  const lock = isOn && findSwitchLock(hub, "delivery");
  const promise = server.authoritativeDeliveryQuotes ? "El domicilio se cobra según la ruta." : withoutPrices;
  // Without a link the block shows a hint to publish the menu, and the copy button is disabled.
  const link = buildDeliveryMenuLink(catalogId);
  // Copying can be refused by the device, so success is announced only once the promise resolves.
  const copyLink = () =>
    writeClipboardText(link).then(
      () => showNotification("Enlace de domicilios copiado.", "success"),
      () => showNotification("Este dispositivo no permite copiar el enlace.", "error"),
    );
  return (
    <>
      <div className="rounded-card border border-line bg-surface p-4">
        <QuorviSwitch
          label="Aceptar pedidos a domicilio"
          description={lock || promise}
          checked={isOn}
          disabled={Boolean(lock)}
          onChange={() => updateRestaurant(switchCapability(hub, "delivery", !isOn))}
        />
      </div>
      <SettingsBlock
        title="Menú público para domicilios"
        text="Enlace distinto a los QR de mesa, listo para redes sociales y WhatsApp."
      >
        {link ? (
          <p className="select-all break-all rounded-control bg-surface-2 px-3 py-2 text-small">{link}</p>
        ) : (
          <p className="text-muted text-small">Publica el menú digital para tener el enlace.</p>
        )}
        <QuorviSecondaryButton icon={Copy} disabled={!link} onClick={copyLink} className="self-start">
          Copiar enlace
        </QuorviSecondaryButton>
      </SettingsBlock>
    </>
  );
}
