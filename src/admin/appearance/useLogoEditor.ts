import { type ChangeEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import type { LogoEditorSaveResult, LogoEditorSource } from "../../ui/images/LogoEditorModal";
import { releaseImage } from "../../ui/images/raceImages";
import { readLogoFile } from "../../ui/images/readLogoFile";
import { getStoreLogoAddress } from "../../ui/images/StoreLogoView";
import { type ResolvedStoreLogo, resolveStoreLogoSource } from "../../ui/images/storeLogoSource";
import type { AppearanceValues } from "./appearanceSettings";

type LogoEditorUse = Pick<SettingsSectionProps<AppearanceValues>, "values" | "change" | "showNotification">;

/**
 * Edits the store's logo:
 *
 *   a new file ───────────> read ──┐
 *   the current logo ──> fetched ──┴──> adjusted ──> in the form as a picture, which is uploaded when saving
 *
 * A picture that arrives late is ignored when the person has meanwhile chosen another one, removed the logo or closed the
 * editor.
 */
export function useLogoEditor({ values, change, showNotification }: LogoEditorUse) {
  const [editor, setEditor] = useState<LogoEditorSource | null>(null);
  const [isLoading, setIsLoading] = useState(false);
  /** Changes whenever the editing starts or ends, so that a late answer can tell whether it is still needed. */
  const attempt = useRef<symbol>(undefined);
  const ownImage = useRef("");

  const begin = () => {
    releaseImage(ownImage.current);
    ownImage.current = "";
    setIsLoading(false);
    setEditor(null);
    const own = Symbol();
    attempt.current = own;
    return () => attempt.current === own;
  };
  const close = () => void begin();
  const closeWithScreen = useEffectEvent(close);
  useEffect(() => () => closeWithScreen(), []);

  const adjustFile = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    const file = target.files?.[0];
    if (!file) return;
    const isWanted = begin();
    try {
      const source = await readLogoFile(file);
      if (isWanted()) setEditor(source);
    } catch {
      if (isWanted()) showNotification("No se pudo procesar el logo", "error");
    }
    // Without this, choosing the same file again would have no effect.
    target.value = "";
  };

  const adjustPresent = async () => {
    if (isLoading || editor) return;
    const isWanted = begin();
    setIsLoading(true);
    const logo = await resolveStoreLogoSource(values);
    if (!isWanted()) return release(logo);
    setIsLoading(false);
    if (!logo) {
      showNotification("No se pudo cargar el logo actual. Puedes reemplazarlo desde el selector de archivos.", "error");
      return;
    }
    if (logo.revokeOnClose) ownImage.current = logo.src;
    const { customLogoBg, customLogoTintEnabled, customLogoTintColor } = values;
    setEditor({
      src: logo.src,
      background: customLogoBg,
      tintEnabled: customLogoTintEnabled,
      tintColor: customLogoTintColor,
    });
  };

  const apply = ({ dataUrl, background }: LogoEditorSaveResult) => {
    change({ customLogo: dataUrl, customLogoBg: background, customLogoTintEnabled: false });
    close();
  };
  const remove = () => {
    close();
    change({ customLogo: "", customLogoAsset: null, customLogoBg: "black", customLogoTintEnabled: false });
  };

  return { editor, isLoading, hasLogo: hasLogo(values), adjustFile, adjustPresent, apply, remove, close };
}

function release(logo: ResolvedStoreLogo | null): void {
  if (logo?.revokeOnClose) releaseImage(logo.src);
}

function hasLogo(values: AppearanceValues): boolean {
  return getStoreLogoAddress(values) !== "" || Boolean(values.customLogoAsset?.path);
}
