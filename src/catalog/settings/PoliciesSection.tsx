/*
 * Switches the policies page on or off, shows its address and a short extract of its text, and
 * opens the window in which it is written. All changes, from the switch here and from the window,
 * go through `merge`, which puts a complete and normalized `catalogPolicies` into the settings.
 * The window gets its policies from those settings again.
 */
import { FileText } from "lucide-react";
import { Suspense, useState } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { toPlainTextExcerpt } from "../../core/rules/richText/plainTextExcerpt";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { CopyButton } from "../../ui/controls/CopyButton";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { getStorePoliciesUrl, withOwnLinks } from "../buyerLinks";
import { type CatalogPolicies, hasVisibleCatalogPolicies, normalizeCatalogPolicies } from "../catalogPolicies";
import type { PoliciesValues } from "./policiesSettings";

/**
 * Loaded through a dynamic import, so the rich text editor isn't among this section's own imports.
 */
const PoliciesDialog = lazyWindow(() => import("./PoliciesDialog"));

/**
 * The limit for the extract below the address. The stored text isn't shortened.
 */
const SUMMARY_LENGTH = 140;

/** The settings of the store's page about warranty and returns, whose link stands at the end of the catalog. */
export function PoliciesSection({ values, change, store }: SettingsSectionProps<PoliciesValues>) {
  // The window is mounted anew for each opening, and so takes its local copy of the text from the
  // latest settings.
  const [isEditing, setIsEditing] = useState(false);
  const { catalogPolicies } = values;
  const address = getStorePoliciesUrl(withOwnLinks(store), getAccountDataOwner());
  // Lays the patch over the policies of the present render and normalizes the whole: `{ enabled:
  // false }` keeps title and text. Two calls in one event would start from the same policies and
  // the later would undo the earlier, so fields that change together belong in one patch.
  const merge = (patch: Partial<CatalogPolicies>) =>
    change({ catalogPolicies: normalizeCatalogPolicies({ ...catalogPolicies, ...patch }) });
  // Switching the page off only hides the controls; title and text stay in the settings. The
  // extract appears only if `hasVisibleCatalogPolicies` agrees, and otherwise a hint says that
  // content is needed before the link is shown.
  return (
    <SettingsBlock
      title="Políticas públicas"
      text="Garantía y devolución. Página pública enlazada al final del catálogo para informar condiciones de cambios, garantía y devoluciones."
    >
      <QuorviSwitch
        id="catalog-policies-enabled"
        label="Agregar página de políticas"
        checked={catalogPolicies.enabled}
        onChange={({ target }) => merge({ enabled: target.checked })}
      />
      {catalogPolicies.enabled && (
        <>
          <div className="flex flex-wrap gap-2">
            <QuorviSecondaryButton icon={FileText} onClick={() => setIsEditing(true)}>
              Configurar página
            </QuorviSecondaryButton>
            <CopyButton text={address} copiedLabel="OK" />
          </div>
          <p className="break-all font-mono text-muted text-small">{address}</p>
          <p className="wrap-anywhere text-muted text-small">
            {hasVisibleCatalogPolicies(catalogPolicies)
              ? toPlainTextExcerpt(catalogPolicies.contentHtml, SUMMARY_LENGTH)
              : "Configura el contenido para mostrar el enlace en el catálogo público."}
          </p>
        </>
      )}
      <Suspense fallback={null}>
        {isEditing && <PoliciesDialog policies={catalogPolicies} merge={merge} onClose={() => setIsEditing(false)} />}
      </Suspense>
    </SettingsBlock>
  );
}
