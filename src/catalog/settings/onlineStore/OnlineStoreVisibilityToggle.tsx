import { useEffect } from "react";
import { notifyPremiumSettingsDirty } from "../../../store-settings/unsavedSettings";
import { QuorviSwitch } from "../../../ui/controls/QuorviToggles";

interface OnlineStoreVisibilityToggleProps {
  /** The state of the switch, whether or not it is saved. */
  enabled: boolean;
  savedEnabled: boolean;
  /** True when there is an online store that visitors could see. */
  published: boolean;
  onChange: (enabled: boolean) => void;
}

/**
 * Switches between the online store and the catalog at the store's address. Once the settings are saved, it takes effect
 * with the catalog's next publication.
 */
export function OnlineStoreVisibilityToggle(props: OnlineStoreVisibilityToggleProps) {
  const { enabled, savedEnabled, published, onChange } = props;
  const isPending = enabled !== savedEnabled;
  useEffect(() => {
    if (!isPending) return;
    notifyPremiumSettingsDirty(true);
    return () => notifyPremiumSettingsDirty(false);
  }, [isPending]);
  const isShown = published && enabled;
  const state = isShown ? "Premium activa" : published ? "Catalogo basico publico" : "Borrador";
  return (
    <>
      <QuorviSwitch
        id="premium-store-public-enabled"
        label="Usar pagina Web Premium"
        description={
          isShown
            ? "Al publicar el catalogo, el subdominio muestra la pagina Premium. Los enlaces historicos siguen abriendo el catalogo basico."
            : "Al publicar el catalogo, el sitio publico muestra el catalogo basico y conserva el diseno Premium para activarlo despues."
        }
        checked={enabled}
        onChange={({ target }) => onChange(target.checked)}
      />
      <dl className="flex flex-wrap justify-between gap-x-3 rounded-control bg-surface-2 px-3 py-2">
        <dt className="text-muted">Próxima publicación</dt>
        <dd className="font-medium">{state}</dd>
      </dl>
    </>
  );
}
