/*
 * Presents the short address in one of three states. Without an address, a warning gives the
 * reason. With an address but no publication yet, only a sentence on how it gets published
 * appears. After a publication, the address itself joins it, with buttons to copy and open it.
 */
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { CopyButton } from "../../ui/controls/CopyButton";
import { NewTabLink } from "../../ui/controls/NewTabLink";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { getStoreSubdomainUrl } from "../buyerLinks";
import type { CatalogBlockProps } from "./catalogBlock";

/**
 * Shows the store's short address. If another store already has that name, the catalog's full address applies, which
 * stands at the end of the section. Only the first publication tells whether one has it.
 */
export function AddressBlock({ values, store, restaurantMode }: CatalogBlockProps) {
  // Worked out from the store record, not from the form. An empty result leads to the warning
  // below.
  const address = getStoreSubdomainUrl(store);
  // Follows the form, so the hint and the buttons react to the switch before anything is saved.
  const isOn = values.catalogEnabled;
  // Until a publication has happened, the address is neither shown nor offered for copying,
  // because it could lead to another store.
  const isItsOwn = Boolean(store.catalogPublishedAt);
  // Picks the wording for a shop or a restaurant. The restaurant text may be empty, as in the
  // block's description.
  const say = (shop: string, restaurant: string) => (restaurantMode ? restaurant : shop);
  // A taken name is checked first, since such a name can be perfectly valid. The other message
  // covers names that can't form an address. Either is shown only when there is no address.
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
            {isItsOwn && <p className="font-mono">{address}</p>}
            <p className="text-muted text-small">
              {isOn
                ? say("Se publica junto con el catalogo.", "Se publica junto con el menú digital.")
                : say(
                    "Activa el catalogo para publicar esta direccion.",
                    "Activa el menú para publicar esta dirección.",
                  )}
            </p>
          </div>
          {isItsOwn && (
            <div className="flex flex-wrap gap-2">
              <CopyButton text={address} disabled={!isOn} />
              {isOn ? (
                <NewTabLink href={address}>Abrir</NewTabLink>
              ) : (
                <QuorviSecondaryButton disabled>Abrir</QuorviSecondaryButton>
              )}
            </div>
          )}
        </>
      ) : (
        <p className="rounded-control bg-warn-ground p-3 text-small text-warn">{fault}</p>
      )}
    </SettingsBlock>
  );
}
