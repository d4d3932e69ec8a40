import { SettingsBlock } from "../../admin/settings/SettingsFields";
import type { SettingsSectionProps } from "../../admin/settings/settingsSection";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { CopyButton } from "../../ui/controls/CopyButton";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { getStoreCatalogUrl, getStoreSubdomainUrl } from "../buyerLinks";
import { OpenCatalogLink } from "../panel/OpenCatalogLink";
import { CoverBlock } from "./CoverBlock";
import { type CatalogContactValues, USUAL_CONTACT_MESSAGE } from "./catalogContactSettings";
import type { CatalogPictureValues } from "./catalogPictureSettings";
import type { IdentityReviewValues } from "./identityReviewSettings";

type CatalogSectionProps = SettingsSectionProps<
  CatalogPictureValues & CatalogContactValues & IdentityReviewValues & { catalogEnabled: boolean }
>;

/** What buyers see on the net, of a store or of a restaurant's menu. */
export default function CatalogSettingsSection(props: CatalogSectionProps) {
  const { values, restaurantMode } = props;
  return (
    <>
      <PublicCatalogBlock {...props} />
      <AddressBlock {...props} />
      {!restaurantMode && values.catalogEnabled && <CoverBlock {...props} />}
    </>
  );
}

function PublicCatalogBlock({ values, change, store, restaurantMode }: CatalogSectionProps) {
  const { catalogEnabled, catalogContactMessage } = values;
  const isBlocked = isCatalogBlocked(values);
  const publish = (isOn: boolean) => {
    const message = restaurantMode ? "Hola, quiero hacer un pedido" : USUAL_CONTACT_MESSAGE;
    const isWordless = isOn && !catalogContactMessage.trim();
    change({ catalogEnabled: isOn, ...(isWordless && { catalogContactMessage: message }) });
  };
  const address = getStoreCatalogUrl(store, getAccountDataOwner());
  return (
    <SettingsBlock title={restaurantMode ? "Menú digital" : "Catálogo"}>
      <QuorviSwitch
        label={restaurantMode ? "Publicar menú digital" : "Crear catálogo público"}
        description={restaurantMode && "Publica platos, bebidas y categorías en el menú que consultan tus comensales."}
        checked={catalogEnabled}
        disabled={isBlocked}
        onChange={({ target }) => publish(target.checked)}
      />
      {isBlocked && (
        <ReviewNotice message={values.catalogVerificationDecisionMessage} restaurantMode={restaurantMode} />
      )}
      {catalogEnabled && (
        <div className="flex flex-wrap items-center gap-3">
          <p className="min-w-0 flex-1 basis-[14rem] text-small">
            {restaurantMode ? "Link del menú:" : "Link:"} <span className="font-mono">{address}</span>
          </p>
          <OpenCatalogLink href={address}>{restaurantMode ? "Abrir menú" : "Abrir"}</OpenCatalogLink>
        </div>
      )}
    </SettingsBlock>
  );
}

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

/** A store whose name another one has already is found by its catalog's whole address, which stands above. */
function AddressBlock({ values, store, restaurantMode }: CatalogSectionProps) {
  const address = getStoreSubdomainUrl(store);
  const isOn = values.catalogEnabled;
  const say = (shop: string, restaurant: string) => (restaurantMode ? restaurant : shop);
  const fault = store.catalogSlugTaken
    ? `Otro negocio ya usa esta dirección. Comparte el link completo de tu ${say("catálogo", "menú")}.`
    : "El nombre publico debe generar un identificador DNS valido de hasta 63 caracteres y no puede usar una palabra reservada de Quorvi.";
  return (
    <SettingsBlock
      title={say("Dominio propio de tienda en Quorvi", "Dominio propio del menú en Quorvi")}
      text={say("Tu tienda usa una dirección corta propia sin requerir Tienda Online Premium.", "")}
    >
      {address ? (
        <>
          <div>
            <p className="font-mono">{address}</p>
            <p className="text-muted text-small">
              {isOn
                ? say("Se publica junto con el catalogo.", "Se publica junto con el menú digital.")
                : say(
                    "Activa el catalogo para publicar esta direccion.",
                    "Activa el menú para publicar esta dirección.",
                  )}
            </p>
          </div>
          <div className="flex flex-wrap gap-2">
            <CopyButton text={address} disabled={!isOn} />
            {isOn ? (
              <OpenCatalogLink href={address}>Abrir</OpenCatalogLink>
            ) : (
              <QuorviSecondaryButton disabled>Abrir</QuorviSecondaryButton>
            )}
          </div>
        </>
      ) : (
        <p className="rounded-control bg-warn-ground p-3 text-small text-warn">{fault}</p>
      )}
    </SettingsBlock>
  );
}
