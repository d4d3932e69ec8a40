import { type ReactNode, useState } from "react";

interface RoundPhotoProps {
  photo: string;
  /** The photo's size, and the colours behind what stands in its place. */
  className: string;
  /** Stands in place of a photo that is missing or can't be shown. */
  children: ReactNode;
}

export function RoundPhoto({ photo, className, children }: RoundPhotoProps) {
  const [failedPhoto, setFailedPhoto] = useState("");
  return (
    <span className={`grid shrink-0 place-items-center overflow-hidden rounded-full ${className}`}>
      {photo && photo !== failedPhoto ? (
        <img src={photo} alt="" className="size-full object-cover" onError={() => setFailedPhoto(photo)} />
      ) : (
        children
      )}
    </span>
  );
}
