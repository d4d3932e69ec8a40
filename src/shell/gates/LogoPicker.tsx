/*
 * Lets a person pick a logo file, passes it through the editor and shows the saved result in a
 * round tile. The picture, its background, the busy flag and the open editor all belong to the
 * caller: each step hands a new ChosenLogo to onChange and waits to be drawn again with it. A
 * chosen file goes to the editor first, and dataUrl changes when the editor saves.
 */
import { ImageUp } from "lucide-react";
import type { ChangeEvent } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { normalizeHexColor } from "../../core/rules/colours";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import { LogoEditorModal } from "../../ui/images/LogoEditorModal";
import { readLogoFile } from "../../ui/images/readLogoFile";
import { showNotification } from "../services/notices";
import type { ChosenLogo } from "../state/businessDraft";

interface LogoPickerProps {
  logo: ChosenLogo;
  onChange: (logo: ChosenLogo) => void;
  disabled: boolean;
}

/** A round tile: choose a picture, adjust it, and press it again to adjust it anew. */
export function LogoPicker({ logo, onChange, disabled }: LogoPickerProps) {
  const { translate } = useQuorviLanguage();
  // While a file is being read, the input and the tile are both locked, so a second reading can't
  // start over the first.
  const isDisabled = disabled || logo.isBusy;

  const read = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    const file = target.files?.[0];
    // The list can be empty, for instance when the file window was closed without a choice. The
    // logo then stays as it was.
    if (!file) return;
    onChange({ ...logo, isBusy: true });
    try {
      const { src } = await readLogoFile(file);
      // Either sign is enough: a file named "Logo.PNG" counts as PNG even if the browser reports
      // no type. PNG can hold transparent parts, so its editor opens on a transparent ground and
      // other pictures open on black.
      const isPng = file.type === "image/png" || /\.png$/i.test(file.name);
      onChange({ ...logo, isBusy: false, editor: { src, background: isPng ? "transparent" : "black" } });
    } catch {
      // The earlier picture and background survive a failed read, because logo still holds them
      // from before it began.
      onChange({ ...logo, isBusy: false });
      showNotification("No se pudo procesar el logo", "error");
    }
    // Otherwise the same file couldn't be chosen again.
    target.value = "";
  };

  const tile =
    "relative mx-auto grid size-24 cursor-pointer place-items-center overflow-hidden rounded-full border border-line text-center text-muted text-small";
  // A colour that normalizeHexColor accepts is used as it is. Of the rest, a background containing
  // "transparent" or "gray" leaves the tile without a colour of its own, and other text falls back
  // to black.
  const ground = normalizeHexColor(logo.background) || (/transparent|gray/.test(logo.background) ? "" : "#000000");
  // With a saved picture the tile is a button that reopens the editor on it. Without one it is a
  // label around a file input, hidden from sight but still reachable by keyboard, which is why the
  // border reacts to focus within.
  return (
    <>
      {logo.dataUrl ? (
        <button
          type="button"
          aria-label={translate("Editar logo seleccionado", "Edit selected logo")}
          disabled={isDisabled}
          onClick={() =>
            onChange({ ...logo, editor: { src: logo.dataUrl, background: logo.background || "transparent" } })
          }
          className={tile}
          style={{ backgroundColor: ground || undefined }}
        >
          <img src={logo.dataUrl} alt="Logo" className="size-full object-contain" />
        </button>
      ) : (
        <label className={`${tile} border-dashed focus-within:border-ink`}>
          <span className="flex flex-col items-center gap-1">
            {logo.isBusy ? <QuorviLoadingSpinner size={21} /> : <ImageUp size={21} aria-hidden />}
            {logo.isBusy ? translate("Procesando", "Processing") : translate("Subir logo", "Upload logo")}
          </span>
          <input type="file" accept="image/*" disabled={isDisabled} onChange={read} className="sr-only" />
        </label>
      )}
      <LogoEditorModal
        editor={logo.editor}
        onCancel={() => onChange({ ...logo, editor: null })}
        onSave={({ dataUrl, background }) => onChange({ dataUrl, background, isBusy: false, editor: null })}
      />
    </>
  );
}
