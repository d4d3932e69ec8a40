import { Users } from "lucide-react";
import { type CredentialMode, credentialModes } from "../../core/rules/credentials";
import { ChoiceSetting, NumberSetting, SettingsBlock } from "../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import type { ModuleValues } from "./fields/moduleSettings";
import type { TeamValues } from "./fields/teamSettings";

type ModulesSectionProps = SettingsSectionProps<TeamValues & ModuleValues>;

const CREDENTIAL_OPTIONS = (Object.keys(credentialModes) as CredentialMode[]).map((value) => ({
  value,
  label: credentialModes[value].label,
}));

const CHAT_TOOLS = [
  { name: "internalChatPhotosEnabled", label: "Fotos" },
  { name: "internalChatFilesEnabled", label: "Archivos" },
  { name: "internalChatVoiceNotesEnabled", label: "Notas de voz" },
  { name: "internalChatReadReceiptsEnabled", label: "Visto" },
  { name: "internalChatProfileStatusEnabled", label: "En linea" },
  { name: "internalChatPhoneEditingEnabled", label: "Editar numero de telefono" },
] as const;

/** Edits how the staff work with Quorvi, and which parts of it the store uses. */
export default function ModulesSettingsSection(props: ModulesSectionProps) {
  return (
    <>
      <TeamBlock {...props} />
      <ModulesBlock {...props} />
    </>
  );
}

function TeamBlock({ values, change, restaurantMode, showNotification, onOpenProfiles }: ModulesSectionProps) {
  const say = (store: string, restaurant: string) => (restaurantMode ? restaurant : store);
  const switchCashierMode = (cashierMode: boolean) => {
    change({ cashierMode });
    if (!cashierMode) return;
    showNotification(
      say(
        "Modo cajeros recomendado solo para negocios que necesitan cuadre de caja. Si el admin hace caja, crea un cajero con permisos avanzados.",
        "Activa esta opción cuando el restaurante controle turnos y cuadre de caja. Si el administrador también cobra, crea un perfil de caja con los permisos necesarios.",
      ),
    );
  };
  return (
    <SettingsBlock
      title="Equipo"
      text={say(
        "",
        "Configura quién entra a Quorvi, cómo se protege cada perfil y qué herramientas necesita el equipo durante el servicio.",
      )}
    >
      {restaurantMode && (
        <QuorviSecondaryButton onClick={onOpenProfiles} icon={Users}>
          Administrar equipo y permisos
        </QuorviSecondaryButton>
      )}
      <QuorviSwitch
        label={say("Modo cajeros y apertura de caja", "Caja, turnos y autorizaciones")}
        description={say(
          "Activa perfiles de caja, apertura/cierre de turnos y autorizaciones para cajeros.",
          "Activa perfiles de caja, apertura y cierre de turnos y controles para cobrar cuentas.",
        )}
        checked={values.cashierMode}
        onChange={({ target }) => switchCashierMode(target.checked)}
      />
      <QuorviSwitch
        label={say("Pedir perfil al abrir", "Elegir perfil al iniciar el servicio")}
        description={say(
          "Si se apaga, este dispositivo entra con el ultimo perfil usado.",
          "Meseros, cocina y caja eligen su perfil al entrar en este dispositivo.",
        )}
        checked={values.requireProfileSelection}
        onChange={({ target }) => change({ requireProfileSelection: target.checked })}
      />
      <ChoiceSetting
        label={say("Proteccion de perfiles", "Acceso seguro del equipo")}
        value={values.profileSecurityMode}
        options={CREDENTIAL_OPTIONS}
        onChange={(profileSecurityMode) => change({ profileSecurityMode })}
      />
      <QuorviSwitch
        label={say("Chats internos", "Chat del equipo")}
        description={say(
          "Habilita comunicacion privada entre perfiles de la misma tienda.",
          "Comunicación privada entre meseros, cocina, caja y administración.",
        )}
        checked={values.internalChatEnabled}
        onChange={({ target }) => change({ internalChatEnabled: target.checked })}
      />
      {values.internalChatEnabled && (
        <details open className="rounded-control bg-surface-2 px-3 py-2">
          <summary className="min-h-9 cursor-pointer content-center font-medium">
            {say("Funciones permitidas en chats", "Herramientas del chat del equipo")}
          </summary>
          {CHAT_TOOLS.map(({ name, label }) => (
            <QuorviSwitch
              key={name}
              label={label}
              checked={values[name]}
              onChange={({ target }) => change({ [name]: target.checked })}
            />
          ))}
        </details>
      )}
    </SettingsBlock>
  );
}

function ModulesBlock({ values, change, restaurantMode }: ModulesSectionProps) {
  const say = (store: string, restaurant: string) => (restaurantMode ? restaurant : store);
  const switchCustomOrders = (isOn: boolean) => change({ customOrdersEnabled: isOn, customOrdersModuleHidden: !isOn });
  return (
    <SettingsBlock title="Modulos">
      {!restaurantMode && (
        <QuorviSwitch
          label="Fiados"
          description="Habilita metodo de pago fiado y el modulo de cuentas por cobrar."
          checked={values.fiadosEnabled}
          onChange={({ target }) => change({ fiadosEnabled: target.checked })}
        />
      )}
      <QuorviSwitch
        label={say("Inventario", "Control de insumos y disponibilidad")}
        description={say(
          "Si se apaga, ventas funciona como registro manual financiero.",
          "Activa existencias y alertas para apoyar la disponibilidad de platos y bebidas.",
        )}
        checked={values.inventoryEnabled}
        onChange={({ target }) => change({ inventoryEnabled: target.checked })}
      />
      {values.inventoryEnabled && (
        <details className="rounded-control bg-surface-2 px-3 py-2">
          <summary className="min-h-9 cursor-pointer content-center font-medium">
            {say("Alertas de inventario", "Alertas de insumos")}
          </summary>
          <NumberSetting
            label={say("Alerta de bajo stock", "Avisar cuando queden pocas unidades")}
            value={values.stockAlertThreshold}
            onChange={(stockAlertThreshold) => change({ stockAlertThreshold })}
          />
        </details>
      )}
      {!restaurantMode && (
        <>
          <QuorviSwitch
            label="Estado de encargos / Por encargo"
            description="Activa el seguimiento operativo de productos por encargo en el menu."
            checked={values.customOrdersEnabled && !values.customOrdersModuleHidden}
            onChange={({ target }) => switchCustomOrders(target.checked)}
          />
          <QuorviSwitch
            label="Importaciones"
            description="Calcula costos aterrizados, rentabilidad, documentos para agente y recepcion controlada."
            checked={values.importsEnabled}
            onChange={({ target }) => change({ importsEnabled: target.checked })}
          />
        </>
      )}
    </SettingsBlock>
  );
}
