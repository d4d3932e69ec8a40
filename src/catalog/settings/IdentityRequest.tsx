/*
 * Collects the identity photos for a catalog under review and shows how far the review is. Each
 * entry of `identityPhotos` becomes a tile that prefers a newly chosen photo to the one already
 * uploaded. A chosen file goes from the tile to the one image editor that all tiles share,
 * together with the target that tells which photo it is. `isIdentityAsked` decides from the same
 * values whether the request applies.
 */
import { CheckCircle2, ImagePlus } from "lucide-react";
import type { ChangeEvent } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { isCatalogBlocked } from "../../core/rules/storeStatus";
import { toText } from "../../core/rules/text";
import { SettingsBlock } from "../../store-settings/SettingsFields";
import { LogoEditorModal } from "../../ui/images/LogoEditorModal";
import type { CatalogBlockProps } from "./catalogBlock";
import { type IdentityReviewValues, identityPhotos } from "./identityReviewSettings";
import { useCatalogImageEditor } from "./useCatalogImageEditor";
import { useIdentityPhoto } from "./useIdentityPhoto";

/**
 * The keys are stored statuses. One without an entry, such as "identity_required", falls back to
 * "Identificacion requerida" where the status is shown.
 */
const STATUS_LABELS: Readonly<Record<string, string>> = {
  approved: "Aprobado",
  pending_review: "Pendiente de revision del desarrollador",
  rejected: "Rechazado",
};

/**
 * One ground is enough: a block, the explicit flag or one of three statuses. So "approved" alone
 * asks for nothing, but "approved" with `catalogIdentityRequired` set still does.
 */
export function isIdentityAsked(values: IdentityReviewValues): boolean {
  const { catalogVerificationStatus: status, catalogIdentityRequired } = values;
  return (
    isCatalogBlocked(values) ||
    catalogIdentityRequired ||
    ["identity_required", "pending_review", "rejected"].includes(status)
  );
}

/** Asks the owner of a blocked catalog for the photos that prove their identity. */
export function IdentityRequest(props: CatalogBlockProps) {
  const { values, restaurantMode } = props;
  // The hook gets all the props and is called once, so there is a single `LogoEditorModal` below
  // and not one for each tile.
  const { editor, openCatalogImageEditor } = useCatalogImageEditor(props);
  return (
    <SettingsBlock
      title="Identificacion solicitada por revision"
      text={
        restaurantMode
          ? "Solo pedimos estas fotos cuando el menú fue bloqueado por reporte, abuso o revisión de seguridad. Sube los documentos solicitados para evaluar su reactivación."
          : "Solo pedimos estas fotos cuando el catalogo fue bloqueado por reporte, abuso o revision de seguridad. Sube cedula frontal, respaldo y una foto junto a la cedula para que el desarrollador evalue si se reactiva el catalogo."
      }
    >
      <div className="grid grid-cols-3 gap-2 sm:max-w-md sm:gap-3">
        {identityPhotos.map(({ label, field, key, target }) => (
          <PhotoTile
            key={key}
            label={label}
            chosen={values[field]}
            sentPath={toText(toFields(values.catalogVerificationAssets[key]).path)}
            onChoose={(event) => openCatalogImageEditor(event, target)}
          />
        ))}
      </div>
      <p className="text-small">
        Estado: {STATUS_LABELS[values.catalogVerificationStatus] ?? "Identificacion requerida"}
      </p>
      <LogoEditorModal {...editor} />
    </SettingsBlock>
  );
}

interface PhotoTileProps {
  label: string;
  /** The photo that was chosen since the last save. */
  chosen: string;
  /** The path of the uploaded photo in the cloud. Empty if there is none yet. */
  sentPath: string;
  /**
   * The tile passes the input's event on without reading the file. The parent adds the target.
   */
  onChoose: (event: ChangeEvent<HTMLInputElement>) => void;
}

function PhotoTile({ label, chosen, sentPath, onChoose }: PhotoTileProps) {
  // A chosen photo hides the uploaded one, so the hook then gets an empty path. The call itself
  // can't be skipped, because hooks must run in the same order on each render.
  const sent = useIdentityPhoto(chosen ? "" : sentPath);
  // The chosen photo wins over the uploaded one. If there is a path but no picture to show, the
  // tile says "Enviada", so the owner knows that the photo has arrived. The icon for adding one
  // appears only if there is neither picture nor path.
  const photo = chosen || sent;
  return (
    <label className="flex min-w-0 cursor-pointer flex-col items-center gap-1.5 rounded-control text-center text-small outline-offset-2 focus-within:outline-2 focus-within:outline-ink">
      <span className="grid aspect-square w-full place-content-center justify-items-center gap-1 overflow-hidden rounded-control border border-muted border-dashed text-muted hover:text-ink">
        {photo && <img src={photo} alt="" className="size-full object-cover" />}
        {!photo && !sentPath && <ImagePlus size={21} strokeWidth={1.8} aria-hidden />}
        {!photo && sentPath && (
          <>
            <CheckCircle2 size={21} strokeWidth={1.8} aria-hidden />
            Enviada
          </>
        )}
      </span>
      {label}
      <input type="file" accept="image/*" onChange={onChoose} className="sr-only" />
    </label>
  );
}
