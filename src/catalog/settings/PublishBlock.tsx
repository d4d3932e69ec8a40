/*
 * Switches the public catalog or menu on and off, and explains why this isn't possible while it is
 * blocked. The block is derived from the settings on each render and decides both the state of the
 * switch and whether the notice appears.
 */
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import type { CatalogBlockProps } from "./catalogBlock";
import { switchCatalog } from "./switchCatalog";

/**
 * The switch doesn't write `catalogEnabled` itself. `switchCatalog` makes the patch from the
 * wanted state, the present values and the mode, so rules about switching belong there.
 */
export function PublishBlock({ values, change, restaurantMode }: CatalogBlockProps) {
  // A blocked catalog's switch still shows the stored `catalogEnabled`; it just can't be moved.
  const isBlocked = isCatalogBlocked(values);
  return (
    <SettingsBlock title={restaurantMode ? "Menú digital" : "Catálogo"}>
      <QuorviSwitch
        label={restaurantMode ? "Publicar menú digital" : "Crear catálogo público"}
        description={restaurantMode && "Publica platos, bebidas y categorías en el menú que consultan tus comensales."}
        checked={values.catalogEnabled}
        disabled={isBlocked}
        onChange={({ target }) => change(switchCatalog(target.checked, values, restaurantMode))}
      />
      {isBlocked && (
        <ReviewNotice message={values.catalogVerificationDecisionMessage} restaurantMode={restaurantMode} />
      )}
    </SettingsBlock>
  );
}

/**
 * The reason is optional: with an empty message the line "Motivo" is left out and the general text
 * stands alone.
 */
function ReviewNotice({ message, restaurantMode }: { message: string; restaurantMode: boolean }) {
  return (
    <div role="alert" className="flex flex-col gap-1 rounded-control bg-bad-ground p-3 text-small">
      <p className="font-semibold text-bad">
        {restaurantMode ? "Menú digital bloqueado por revisión" : "Catalogo bloqueado por revision"}
      </p>
      <p>
        {restaurantMode
          ? "Quorvi bloqueó temporalmente el menú público por reporte o revisión de seguridad. Para continuar, sube las fotos solicitadas y espera la revisión."
          : "Quorvi bloqueo temporalmente el catalogo publico por reporte o revision de seguridad. Para continuar, sube las fotos de identificacion solicitadas y espera la revision del desarrollador."}
      </p>
      {message && <p>Motivo: {message}</p>}
    </div>
  );
}
