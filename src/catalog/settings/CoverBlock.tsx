/*
 * Shows how many blocks the page about the store has, offers its address for copying and opens the
 * editor in which the blocks are written. The block itself changes no setting: it hands all its
 * props on to the editor, which gets the values and the means to change them from there.
 */
import { PanelsTopLeft } from "lucide-react";
import { Suspense, useState } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { CopyButton } from "../../ui/controls/CopyButton";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { MOST_BLOCK_IMAGES } from "../about/editor/coverEdits";
import { getStoreAboutUrl, withOwnLinks } from "../buyerLinks";
import type { CatalogPictureValues } from "./catalogPictureSettings";

/**
 * The dynamic import keeps the editor out of this module's own imports. While it loads, the
 * `Suspense` below shows nothing.
 */
const CoverEditor = lazyWindow(() => import("../about/editor/CoverEditor"));

/** The settings of the page about the store. */
export function CoverBlock(props: SettingsSectionProps<CatalogPictureValues>) {
  // The editor is mounted only while this is true, so each opening starts with fresh component
  // state.
  const [isEditing, setIsEditing] = useState(false);
  // The same string is shown and copied, so the two can't differ.
  const address = getStoreAboutUrl(withOwnLinks(props.store), getAccountDataOwner());
  // Only 1 takes the singular: 0 gives "0 bloques" and 1 gives "1 bloque".
  const count = props.values.catalogAboutBlocks.length;
  return (
    <SettingsBlock
      title="Portada del catalogo"
      text={`Quienes somos. Contenido exclusivo del modal publico. Puedes usar hasta ${MOST_BLOCK_IMAGES} imagenes por campo de imagen.`}
    >
      <QuorviStatusBadge label={`${count} ${count === 1 ? "bloque" : "bloques"}`} className="self-start tabular-nums" />
      <div className="flex flex-wrap gap-2">
        <QuorviSecondaryButton icon={PanelsTopLeft} onClick={() => setIsEditing(true)}>
          Configurar portada del catalogo
        </QuorviSecondaryButton>
        <CopyButton text={address} copiedLabel="Link copiado">
          Copiar link de portada
        </CopyButton>
      </div>
      <p className="break-all font-mono text-muted text-small">{address}</p>
      <Suspense fallback={null}>{isEditing && <CoverEditor {...props} onClose={() => setIsEditing(false)} />}</Suspense>
    </SettingsBlock>
  );
}
