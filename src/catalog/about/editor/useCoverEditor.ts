import { useEffect, useEffectEvent, useState } from "react";
import type { SettingsSectionProps } from "../../../admin/settings/settingsSection";
import { hasSameContent } from "../../../core/rules/fingerprint";
import type { CatalogPictureValues } from "../../settings/catalogPictureSettings";
import { compressImageFiles } from "./compressPhotos";
import { type Cover, getFilledBlocks } from "./coverEdits";

export type CoverSettings = Pick<SettingsSectionProps<CatalogPictureValues>, "values" | "change" | "showNotification">;

/**
 * A copy to work on. The settings' form follows each change, and with it whatever shows the cover; the copy also has what the
 * store won't keep, such as a text in which everything was just deleted.
 */
export function useCoverEditor({ values, change, showNotification }: CoverSettings) {
  const [opened] = useState<Cover>(values.catalogAboutBlocks);
  const [cover, setCover] = useState(opened);
  const [isReading, setIsReading] = useState(false);

  const follow = useEffectEvent(() => change({ catalogAboutBlocks: getFilledBlocks(cover) }));
  useEffect(() => {
    if (cover !== opened) follow();
  }, [cover, opened]);

  /** Photos take a while to read, and the cover can be another one by then. */
  const readPhotos = async (
    files: readonly File[],
    limit: number,
    place: (cover: Cover, photos: string[]) => Cover,
  ) => {
    const chosen = files.slice(0, limit);
    if (!chosen.length) return;
    setIsReading(true);
    const photos = await compressImageFiles(chosen);
    setIsReading(false);
    if (photos.length) setCover((present) => place(present, photos));
    else showNotification("No se pudo procesar la imagen", "error");
  };

  const hasChanges = !hasSameContent(getFilledBlocks(cover), opened);
  return { cover, edit: setCover, readPhotos, isReading, hasChanges };
}

export type CoverEditing = ReturnType<typeof useCoverEditor>;

export interface BlockEditing extends CoverEditing {
  /** Opens the photo, and hands over what became of it. */
  adjustPhoto: (photo: string, keep: (adjusted: string) => void) => void;
}
