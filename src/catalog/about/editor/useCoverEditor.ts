import { useEffect, useEffectEvent, useRef, useState } from "react";
import { hasSameContent } from "../../../core/rules/fingerprint";
import type { SettingsSectionProps } from "../../../store-settings/settingsSection";
import type { CatalogPictureValues } from "../../settings/catalogPictureSettings";
import { compressPhoto } from "./compressPhotos";
import { addImageBlock, type Cover, changePhotos, createAboutBlockId, getFilledBlocks } from "./coverEdits";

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

  const isOpen = useIsOpen();
  /**
   * Into the block, or into a new one. A phone reads eight large photos in half a minute, and hasn't the memory for all at
   * once: each is placed as soon as it is there, so that whoever leaves meanwhile keeps those that can be seen.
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
  /** Whatever follows the form has again what it had when the editor opened. */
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
  /** Opens the photo, and hands over what became of it. */
  adjustPhoto: (photo: string, keep: (adjusted: string) => void) => void;
}
