import { useState } from "react";
import type { AvatarCrop } from "./cropChatAvatar";

/** The factor by which the preview is smaller than the finished picture. */
const REDUCTION = 6;

/** Shows how a new photo will look while it is moved and scaled. */
export function GroupPhotoPreview({ photo: { src, scale, offsetX, offsetY } }: { photo: AvatarCrop }) {
  const [isTall, setIsTall] = useState(false);
  return (
    <span className="relative size-24 shrink-0 overflow-hidden rounded-full bg-line">
      <img
        src={src}
        alt="Foto nueva"
        onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => setIsTall(naturalHeight > naturalWidth)}
        className={`absolute top-1/2 left-1/2 max-w-none -translate-1/2 ${isTall ? "w-full" : "h-full"}`}
        style={{ transform: `translate(${offsetX / REDUCTION}px, ${offsetY / REDUCTION}px) scale(${scale})` }}
      />
    </span>
  );
}
