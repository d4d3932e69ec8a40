/*
 * Lets an image be set by uploading a file or by typing an address, and hands both on as one
 * `PremiumImagePatch`. The address itself belongs to the parent and comes back as `value`; only
 * the progress, the messages and the last address that failed to load are kept here. Uploads and
 * typed addresses each start from `AT_REST`, so a message never outlives the attempt it was about.
 * While an upload runs, the address and both buttons beside it are disabled, so that the two ways
 * can't overwrite each other.
 */
import { Crop, ImageIcon, Trash2, Upload } from "lucide-react";
import { memo, useState } from "react";
import { ProgressiveImage } from "../../../catalog/photos/ProgressiveImage";
import { getStoreMediaUploadErrorMessage } from "../../../core/backend/storeMedia";
import { sanitizeImageSource } from "../../../core/rules/safeAddresses";
import { LONGEST_IMAGE_ADDRESS } from "../../../store-design/imageFraming";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { useFileChooser } from "../../../ui/controls/useFileChooser";
import { PremiumTextInput } from "../controls/fields";
import { PanelButton } from "../controls/PanelButton";
import { type PremiumAssetType, premiumAssetExtensions } from "./assetRules";
import { type PremiumImageAsset, uploadPremiumStoreAsset } from "./imageAssets";

export interface PremiumImagePatch {
  imageUrl: string;
  /** Details of an uploaded picture; null for one that is stored elsewhere. */
  imageAsset: PremiumImageAsset | null;
}

interface PremiumBuilderImageUploadFieldProps {
  /**
   * The id of what has the picture, such as a section. The progress of an upload stays with it when another one is
   * selected.
   */
  ownerId: string;
  label?: string;
  /** The address of the picture. */
  value: string;
  asset?: { url: string; width: number; height: number } | null;
  /** Empty while there is no store to keep pictures for. */
  storeId: string;
  type?: PremiumAssetType;
  /** Also called when an upload ends after the field was closed. */
  onPatch: (patch: PremiumImagePatch) => void;
  /** Opens the picture's editor. */
  onEdit?: () => void;
}

/**
 * The key gives each owner a field with its own state. When the owner changes, the old field is
 * unmounted, but its running upload still holds the old `onPatch` and so reaches the owner it was
 * started for.
 */
export const PremiumBuilderImageUploadField = memo((props: PremiumBuilderImageUploadFieldProps) => (
  <ImageUploadField key={props.ownerId} {...props} />
));

interface UploadState {
  isLoading: boolean;
  percent: number;
  error: string;
  warning: string;
}

/**
 * Updates spread this instead of the current state, which is what drops an old error or warning.
 */
const AT_REST: UploadState = { isLoading: false, percent: 0, error: "", warning: "" };

function ImageUploadField({
  label = "Imagen",
  value,
  asset,
  storeId,
  type = "cover",
  onPatch,
  onEdit,
}: PremiumBuilderImageUploadFieldProps) {
  const [{ isLoading, percent, error, warning }, setState] = useState(AT_REST);
  // Keeps the address that failed, not a flag, so a new `value` stops counting as broken without
  // any reset.
  const [brokenAddress, setBrokenAddress] = useState("");
  // An address is broken if it failed to load or if the sanitizer gives nothing back for it. An
  // empty one is just no picture.
  const isBroken = value !== "" && (value === brokenAddress || !sanitizeImageSource(value));
  // Also ends the loading state, which enables the controls again for another try.
  const fail = (message: string) => setState({ ...AT_REST, error: message });

  const upload = async (file: File) => {
    // Checked before the loading state is set, so that nothing is sent and the field stays usable.
    if (!storeId) return fail("Guarda o selecciona una tienda antes de subir imagenes.");
    setState({ ...AT_REST, isLoading: true });
    try {
      // Builds on the latest state rather than `AT_REST`, since `isLoading` must stay true while
      // the percentage grows.
      const follow = (progress: { percent: number }) => setState((state) => ({ ...state, percent: progress.percent }));
      // This `asset` is the new picture and hides the prop of the same name.
      const { asset, warnings } = await uploadPremiumStoreAsset({ storeId, type, file, onProgress: follow });
      onPatch({ imageUrl: asset.url, imageAsset: asset });
      // Only the first piece of advice is kept, as there is one line to show it in.
      setState({ ...AT_REST, percent: 100, warning: warnings[0] ?? "" });
    } catch (failure) {
      fail(getStoreMediaUploadErrorMessage(failure, "No se pudo subir la imagen."));
    }
  };
  // `input` has to be rendered below for `chooseFile` to have something to open. The keys of
  // `premiumAssetExtensions` are joined with commas, the form that `accept` expects.
  const { chooseFile, input } = useFileChooser({
    label: `Archivo de ${label}`,
    accept: Object.keys(premiumAssetExtensions).join(),
    onChoose: upload,
  });
  // Serves both typing and the delete button, which passes an empty address. A refused address is
  // not handed on, so the parent keeps its earlier value. An accepted one sets `imageAsset` to
  // null, because the details of the uploaded file would not describe it.
  const takeAddress = (address: string) => {
    if (address.length > LONGEST_IMAGE_ADDRESS) {
      return fail("Esta dirección es demasiado larga. Descarga la imagen y súbela con el botón.");
    }
    setState(AT_REST);
    onPatch({ imageUrl: address, imageAsset: null });
  };
  // Shows a size such as 1600x700 only if the details belong to the address now in use. After
  // another address is typed, an old asset no longer matches and the badge goes away.
  const size = asset?.url === value && asset.width > 0 && asset.height > 0 && `${asset.width}x${asset.height}`;

  return (
    <fieldset data-premium-builder-media-editor="true" className="min-w-0 rounded-control border border-line p-3">
      <legend className="sr-only">{label}</legend>
      <div className="flex items-center justify-between gap-2">
        <span aria-hidden className="font-medium text-small">
          {label}
        </span>
        {size && <QuorviStatusBadge label={size} />}
      </div>
      <p className="text-caption text-muted">Quorvi optimiza la imagen antes de subirla.</p>
      <div className="mt-2 flex gap-2">
        <Thumbnail src={value} onFail={() => setBrokenAddress(value)} />
        <div className="flex min-w-0 flex-1 flex-col gap-2">
          <PremiumTextInput
            aria-label={`Dirección de ${label}`}
            type="url"
            placeholder="https://..."
            value={value}
            onChange={({ target }) => takeAddress(target.value)}
            // An upload would replace what is typed meanwhile.
            disabled={isLoading}
            data-premium-builder-media-url="true"
          />
          <div className="flex gap-2">
            <PanelButton
              icon={Upload}
              onClick={chooseFile}
              disabled={isLoading}
              aria-label={isLoading ? `Subiendo ${label}: ${percent}%` : `Subir ${label}`}
              className="flex-1 tabular-nums"
              data-premium-builder-media-upload="true"
            >
              {isLoading ? `${percent}%` : "Subir"}
            </PanelButton>
            <PanelButton
              icon={Trash2}
              onClick={() => takeAddress("")}
              disabled={isLoading || !value}
              className="flex-1"
              data-premium-builder-media-delete="true"
            >
              Borrar
            </PanelButton>
          </div>
        </div>
      </div>
      {input}
      {value && onEdit && (
        <PanelButton icon={Crop} onClick={onEdit} className="mt-2 w-full" data-premium-builder-open-image-editor="true">
          Recortar y componer
        </PanelButton>
      )}
      {error && (
        <p role="alert" className="mt-2 text-bad text-caption">
          {error}
        </p>
      )}
      {(warning || isBroken) && (
        <p role="status" className="mt-2 text-caption text-muted">
          {warning || "En esta dirección no hay una imagen que se pueda mostrar."}
        </p>
      )}
    </fieldset>
  );
}

/**
 * Shared by the picture and its placeholder, so the layout stays still when one replaces the
 * other.
 */
const THUMBNAIL = "size-20 shrink-0 rounded-control border border-line bg-surface-2 object-cover";

/**
 * `onFail` reports a picture that could not be loaded in the end, which makes the field show its
 * notice under the buttons.
 */
function Thumbnail({ src, onFail }: { src: string; onFail: () => void }) {
  if (src) return <ProgressiveImage src={src} alt="" className={THUMBNAIL} onFinalError={onFail} />;
  return (
    <div className={`grid place-items-center text-muted ${THUMBNAIL}`}>
      <ImageIcon size={24} strokeWidth={1.5} aria-hidden />
    </div>
  );
}
