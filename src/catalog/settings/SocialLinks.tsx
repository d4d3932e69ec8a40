/*
 * Edits the list of social links: a network chosen from a menu and an address typed beside it.
 * Rows are known by their place in the list, and each change builds a new array that replaces
 * `catalogSocialLinks`. The address is stored as typed and completed only to check it. A stored
 * network name is matched to the menu's spelling for display, without changing the record.
 */
import { ChevronDown, Plus } from "lucide-react";
import { isSafeHttpUrl } from "../../core/rules/safeAddresses";
import { toLowerText } from "../../core/rules/text";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import { MenuChoices } from "../../ui/menu/MenuChoices";
import { placeUnderField } from "../../ui/menu/placeUnderButton";
import { useDropdown } from "../../ui/menu/useDropdown";
import { CheckedTextField } from "./CheckedTextField";
import type { CatalogBlockProps } from "./catalogBlock";
import { type CatalogSocialLink, completeAddress } from "./catalogNetworkSettings";

/**
 * The name is both label and stored value. The order here is the order in the menu.
 */
const CATALOG_SOCIAL_NETWORKS = ["TikTok", "Instagram", "Facebook", "X", "YouTube", "Otro"].map((network) => ({
  value: network,
  label: network,
}));

/** The store's pages in social networks. */
export function SocialLinks({ values, change }: CatalogBlockProps) {
  const links = values.catalogSocialLinks;
  // Takes the full list. The callers use `with`, `toSpliced` and spreading, which copy the array,
  // so the settings' own array is never changed in place.
  const save = (catalogSocialLinks: CatalogSocialLink[]) => change({ catalogSocialLinks });
  return (
    <SettingsBlock title="Redes sociales">
      {links.length === 0 && (
        <p className="text-muted text-small">
          Agrega Instagram, Facebook, TikTok, web u otra red. Solo se muestran las que tengan link.
        </p>
      )}
      {links.map((link, place) => (
        <SocialLinkRow
          // biome-ignore lint/suspicious/noArrayIndexKey: two new ones are alike, and none changes its place
          key={place}
          number={place + 1}
          link={link}
          onChange={(patch) => save(links.with(place, { ...link, ...patch }))}
          onRemove={() => save(links.toSpliced(place, 1))}
        />
      ))}
      <QuorviSecondaryButton
        icon={Plus}
        onClick={() => save([...links, { network: "", url: "" }])}
        className="self-start"
      >
        Agregar red
      </QuorviSecondaryButton>
    </SettingsBlock>
  );
}

interface SocialLinkRowProps {
  /**
   * The place counted from 1. It tells the rows apart for screen readers and in the menu's id.
   */
  number: number;
  link: CatalogSocialLink;
  /**
   * Takes only the changed field; the parent lays it over the link, so choosing a network keeps
   * the address.
   */
  onChange: (patch: Partial<CatalogSocialLink>) => void;
  onRemove: () => void;
}

function SocialLinkRow({ number, link, onChange, onRemove }: SocialLinkRowProps) {
  const name = getSocialNetworkMenuLabel(link.network);
  // Used for the check alone. An empty result is no fault, so a new row doesn't start with an
  // error; any other must pass `isSafeHttpUrl` in its completed form.
  const address = completeAddress(link.url);
  return (
    <div className="grid grid-cols-[1fr_auto] items-start gap-2 sm:grid-cols-[11rem_1fr_auto]">
      <NetworkMenu number={number} name={name} onChoose={(network) => onChange({ network })} />
      <CheckedTextField
        type="url"
        inputMode="url"
        aria-label={`Link de la red ${number}`}
        placeholder="https://..."
        value={link.url}
        fault={!address || isSafeHttpUrl(address) ? "" : "No es un link. Escribe, por ejemplo, instagram.com/tutienda."}
        onType={(url) => onChange({ url })}
        className="max-sm:order-last max-sm:col-span-2"
      />
      <QuorviSecondaryButton aria-label={`Quitar la red ${number}`} onClick={onRemove}>
        Quitar
      </QuorviSecondaryButton>
    </div>
  );
}

interface NetworkMenuProps {
  number: number;
  /**
   * The label from the menu, not the stored spelling. It is also compared with the options, so a
   * record with "tiktok" still matches "TikTok".
   */
  name: string;
  onChoose: (network: string) => void;
}

function NetworkMenu({ number, name, onChoose }: NetworkMenuProps) {
  const label = `Red social ${number}`;
  // The number makes the id differ from row to row, so each menu is registered under its own.
  const { box, isOpen, toggle, close } = useDropdown({
    id: `admin:catalog:social-network-${number}`,
    label,
    priority: 930,
  });
  return (
    <div ref={box} data-catalog-social-network-menu="true" className="min-w-0">
      <button
        type="button"
        aria-label={`${label}: ${name}`}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-quorvi-menu-button="true"
        onClick={toggle}
        className={`flex items-center gap-2 text-left ${FIELD_STYLE}`}
      >
        <span className="min-w-0 flex-1 truncate">{name}</span>
        <ChevronDown size={16} aria-hidden className="shrink-0 text-muted" />
      </button>
      {isOpen && (
        <FloatingMenu aria-label={label} place={placeUnderField}>
          <MenuChoices options={CATALOG_SOCIAL_NETWORKS} value={name} onChoose={onChoose} onClose={close} />
        </FloatingMenu>
      )}
    </div>
  );
}

/**
 * Returns the network's name in the menu. Older records may have another spelling. An unknown network is shown as it
 * is.
 */
function getSocialNetworkMenuLabel(network: string): string {
  // Blanks around the name don't count: " tiktok " becomes "tiktok" and finds "TikTok". "Blog"
  // matches nothing and is shown as "Blog", and a name of blanks alone gives "Seleccionar".
  const written = network.trim();
  // Both sides are in lower case, so only the spelling matters and not the capitals.
  const option = CATALOG_SOCIAL_NETWORKS.find(({ value }) => value.toLowerCase() === toLowerText(written));
  return option?.label ?? (written || "Seleccionar");
}
