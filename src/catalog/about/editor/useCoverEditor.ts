import { useEffect, useEffectEvent, useRef, useState } from "react";
import { hasSameContent } from "../../../core/rules/fingerprint";
import type { SettingsSectionProps } from "../../../store-settings/settingsSection";
import type { CatalogPictureValues } from "../../settings/catalogPictureSettings";
import { compressPhoto } from "./compressPhotos";
import { addImageBlock, type Cover, changePhotos, createAboutBlockId, getFilledBlocks } from "./coverEdits";

export type CoverSettings = Pick<SettingsSectionProps<CatalogPictureValues>, "values" | "change" | "showNotification">;

/**
 * Holds a copy of the blocks for editing. The settings' form is updated with each change, and so is everything that
 * shows the page. The copy also contains what won't be saved, such as a text that was just emptied.
 */
export function useCoverEditor({ values, change, showNotification }: CoverSettings) {
  const [opened] = useState<Cover>(values.catalogAboutBlocks);
  const [cover, setCover] = useState(opened);
  const [isReading, setIsReading] = useState(false);

  const follow = useEffectEvent(() => change({ catalogAboutBlocks: getFilledBlocks(cover) }));
  useEffect(() => {
    if (cover !== opened) follow();
  }, [cover, opened]);

  const isOpen = useIsOpen();
  /**
   * Reads photos into the given block, or into a new one. A phone needs half a minute for eight large photos, and
   * hasn't enough memory for all at once. So each is added as soon as it is ready, and those that are visible are kept
   * if the editor is closed meanwhile.
   */
  const readPhotos = async (files: readonly File[], room: number, blockId?: string) => {
    setIsReading(true);
    const id = blockId ?? createAboutBlockId();
    let count = 0;
    for (const file of files.slice(0, room)) {
      const photo = await compressPhoto(file);
      if (!isOpen.current) return;
      if (!photo) continue;
      const isFirstOfNew = !blockId && count === 0;
      setCover((present) =>
        isFirstOfNew ? addImageBlock(present, id, photo) : changePhotos(present, id, (photos) => [...photos, photo]),
      );
      count++;
    }
    setIsReading(false);
    if (files.length > 0 && count === 0) showNotification("No se pudo procesar la imagen", "error");
  };

  const hasChanges = !hasSameContent(getFilledBlocks(cover), opened);
  /** Restores the blocks in the form as they were when the editor opened. */
  const discard = () => change({ catalogAboutBlocks: [...opened] });
  return { cover, edit: setCover, discard, readPhotos, isReading, hasChanges };
}

function useIsOpen() {
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  return isOpen;
}

export type CoverEditing = ReturnType<typeof useCoverEditor>;

export interface BlockEditing extends CoverEditing {
  /** Opens the editor for a photo, and passes the adjusted one to `keep`. */
  adjustPhoto: (photo: string, keep: (adjusted: string) => void) => void;
}
