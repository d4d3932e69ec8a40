/*
 * Puts together the appearance part of the store's settings from separate blocks that share one
 * set of draft values. The blocks defined here report each edit through change with just the field
 * that was touched, and the new value comes back through the props. None of them keeps a copy of
 * its own.
 */
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { StoreColorBlock } from "../../store-settings/StoreColorBlock";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../ui/controls/QuorviFields";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { useIsWideScreen } from "../../ui/useIsWideScreen";
import type { StoreSettingsForm } from "../settings/storeSettingsForm";
import { BusinessProfileBlock } from "./BusinessProfileBlock";
import { LogoBlock } from "./LogoBlock";
import { TextSizeBlock } from "./TextSizeBlock";

/**
 * Typed with the whole form because the blocks need different parts of it: the logo and device
 * fields for one, the business options for another.
 */
type AppearanceSectionProps = SettingsSectionProps<StoreSettingsForm>;

/**
 * Edits how the store looks. The logo applies to everybody, while the colour, the text size and the dark mode apply
 * only to this device.
 */
export default function StoreAppearanceSection(props: AppearanceSectionProps) {
  const { values, change, restaurantMode } = props;
  // The key remounts the logo block when another store is selected, so an edit begun for one store
  // can't carry over to the next. The other blocks need no key for the fields they edit, since
  // those live in the draft.
  return (
    <>
      <LogoBlock key={props.store.id} {...props} />
      <AddressBlock {...props} />
      <ColorBlock {...props} />
      <TextSizeBlock
        scale={values.textScale}
        onChange={(textScale) => change({ textScale })}
        restaurantMode={restaurantMode}
      />
      <QuorviSwitch
        label="Modo noche"
        description="Aplica solo a la app interna. El catálogo y formularios públicos se mantienen en modo claro."
        checked={values.darkModeEnabled}
        onChange={({ target }) => change({ darkModeEnabled: target.checked })}
        className="rounded-card border border-line bg-surface p-4"
      />
      <BottomBarBlock {...props} />
      <BusinessProfileBlock {...props} />
    </>
  );
}

/**
 * Hands the address over exactly as typed, without trimming or checking it. The name isn't
 * editable here, so the text points to the section where it is.
 */
function AddressBlock({ values, change, restaurantMode }: AppearanceSectionProps) {
  return (
    <SettingsBlock
      title={restaurantMode ? "Datos del restaurante" : "Datos de tienda"}
      text={
        restaurantMode
          ? "El nombre se administra en Restaurantes y datos. La dirección identifica el local y aparece en el menú digital."
          : "El nombre se administra en Tiendas y limpieza. La dirección se muestra debajo de la tienda en el menú."
      }
    >
      <QuorviTextField
        id="store-address"
        label={
          <>
            Dirección <span className="font-normal text-muted">(opcional)</span>
          </>
        }
        placeholder="Opcional"
        autoComplete="street-address"
        value={values.address}
        onChange={({ target }) => change({ address: target.value })}
      />
    </SettingsBlock>
  );
}

/**
 * The colour edited here is also what LogoBlock reads for its background while the store has no
 * logo, so a change shows there as well.
 */
function ColorBlock({ values, change, restaurantMode }: AppearanceSectionProps) {
  // Used twice, as the block's heading and as the label of the colour picker, so that the two
  // can't drift apart.
  const title = restaurantMode ? "Color principal del restaurante" : "Color principal de la tienda";
  return (
    <StoreColorBlock
      title={title}
      text={`Se guarda localmente en este dispositivo. ${
        restaurantMode
          ? "El menú digital mantiene su color independiente si no decides aplicarlo."
          : "El catalogo mantiene su color independiente si no decides aplicarlo."
      }`}
      pickerLabel={title}
      codeLabel="Código del color principal"
      value={values.primaryColor}
      onChange={(primaryColor) => change({ primaryColor })}
    />
  );
}

/**
 * The switch belongs to the draft like the other fields, whereas the button leaves for a separate
 * editor. AdministrationPanel gives its settings a callback of this name that closes them before
 * that editor opens.
 */
function BottomBarBlock({ values, change, onOpenMobileNavEditor }: AppearanceSectionProps) {
  // Decides between the button and a hint. On a wide screen the bar can't be seen, so the editor
  // isn't offered there, but the switch for the dots remains.
  const isWide = useIsWideScreen();
  return (
    <SettingsBlock
      title="Barra inferior móvil"
      text="Elige qué accesos aparecen dentro de la píldora central. Menú y Administración se mantienen en los extremos."
    >
      <QuorviSwitch
        label="Avisos con punto rojo"
        description="Muestra un punto sobre accesos con pendientes."
        checked={values.mobileNavPendingDotsEnabled}
        onChange={({ target }) => change({ mobileNavPendingDotsEnabled: target.checked })}
      />
      {isWide ? (
        <p className="text-muted text-small">Los accesos se cambian en un teléfono, donde se ve la barra.</p>
      ) : (
        <QuorviSecondaryButton onClick={onOpenMobileNavEditor} className="self-start">
          Cambiar accesos de la barra inferior
        </QuorviSecondaryButton>
      )}
    </SettingsBlock>
  );
}
