import { useState } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { callableClientSettings } from "../../core/backend/callableClientSettings";
import { isIosBrowser } from "../../core/native/mobileBrowsers";
import { WhatsappNotificationsPanel } from "../../integrations/whatsapp/WhatsappNotificationsPanel";
import { createWhatsappNotificationsClient } from "../../integrations/whatsapp/whatsappClient";
import { AppleSteps } from "../../notifications/AppleSteps";
import { getNotificationPermissionSummary } from "../../notifications/permission";
import { dismissNotificationPermissionPrompt } from "../../notifications/permissionRecord";
import type { ShippingValues } from "../../shipping/settings/shippingSettings";
import type { IdentityValues } from "../../store-settings/identitySettings";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import type { DeviceNotices, SettingsSectionProps } from "../../store-settings/settingsSection";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import type { ModuleValues } from "./fields/moduleSettings";
import type { NotificationValues } from "./fields/notificationSettings";
import type { TeamValues } from "./fields/teamSettings";
import {
  creditReminderPreferences,
  isNotificationPreferenceAvailable,
  type NotificationPreference,
  restaurantNotificationPreferences,
  storeNotificationPreferences,
} from "./notificationPreferences";

type NotificationSectionProps = SettingsSectionProps<
  IdentityValues & ModuleValues & TeamValues & ShippingValues & NotificationValues
>;

const whatsappClient = createWhatsappNotificationsClient(callableClientSettings);

/**
 * Edits which notices the store's people receive. Whether this device shows notices at all is saved at once,
 * independent of the other settings.
 */
export default function NotificationPreferencesSection(props: NotificationSectionProps) {
  const { values, restaurantMode, deviceNotices, store, showNotification } = props;
  const preferences = restaurantMode ? restaurantNotificationPreferences : storeNotificationPreferences;
  return (
    <>
      <SettingsBlock
        title="Notificaciones"
        text={
          restaurantMode
            ? "Recibe avisos de pedidos, cocina, domicilios, disponibilidad e insumos. También puedes mantener alertas de autorizaciones, soporte y copias de seguridad."
            : "Activa las notificaciones para recibir avisos operativos de pedidos, inventario, autorizaciones y copias de seguridad."
        }
      >
        <DeviceCard {...deviceNotices} />
        <PreferenceSwitches
          {...props}
          preferences={preferences.filter(({ name }) => isNotificationPreferenceAvailable(name, props))}
        />
      </SettingsBlock>
      {!restaurantMode && values.fiadosEnabled && (
        <SettingsBlock
          title="Recordatorios de fiados"
          text="Escoge exactamente cuando quieres que Quorvi avise sobre cobros pendientes."
        >
          <PreferenceSwitches {...props} preferences={creditReminderPreferences} />
        </SettingsBlock>
      )}
      <WhatsappNotificationsPanel
        active
        client={whatsappClient}
        ownerUid={getAccountDataOwner()}
        storeId={store.id}
        showNotification={showNotification}
        restaurantMode={restaurantMode}
      />
    </>
  );
}

interface PreferenceSwitchesProps extends Pick<NotificationSectionProps, "values" | "change"> {
  preferences: readonly NotificationPreference[];
}

function PreferenceSwitches({ preferences, values, change }: PreferenceSwitchesProps) {
  return preferences.map(({ name, label }) => (
    <QuorviSwitch
      key={name}
      label={label}
      checked={values[name]}
      onChange={({ target }) => change({ [name]: target.checked })}
    />
  ));
}

const SCOPE = "admin-notifications";

function DeviceCard(notices: DeviceNotices) {
  const { isRegistered, onRequestNotifications, onDisableNotifications, onTestPush, isTestPushRunning } = notices;
  const [isAsking, setIsAsking] = useState(false);
  const { state, title, message, canRequest, capabilities } = getNotificationPermissionSummary(SCOPE);
  const request = async () => {
    setIsAsking(true);
    await onRequestNotifications();
    setIsAsking(false);
  };
  if (state === "unsupported" && isIosBrowser() && !capabilities.pwaInstalled) {
    return <AppleSteps button="Activar notificaciones" />;
  }
  return (
    <div className="flex flex-col gap-3 rounded-control bg-surface-2 p-3">
      <div>
        <h4 className="font-medium">{title}</h4>
        <p className="mt-1 text-muted text-small">{message}</p>
      </div>
      <div className="flex flex-wrap gap-2 *:grow sm:*:grow-0">
        <QuorviSecondaryButton loading={isAsking} onClick={request}>
          {canRequest ? "Activar notificaciones" : "Registrar este dispositivo"}
        </QuorviSecondaryButton>
        {isRegistered && (
          <QuorviSecondaryButton onClick={onDisableNotifications}>Desactivar este dispositivo</QuorviSecondaryButton>
        )}
        <QuorviSecondaryButton onClick={() => dismissNotificationPermissionPrompt(SCOPE)}>
          Recordar despues
        </QuorviSecondaryButton>
        {onTestPush && (
          <QuorviSecondaryButton loading={isTestPushRunning} onClick={onTestPush}>
            Enviar prueba push
          </QuorviSecondaryButton>
        )}
      </div>
    </div>
  );
}
