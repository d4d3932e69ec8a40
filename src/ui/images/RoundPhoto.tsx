import { type ReactNode, useState } from "react";

interface RoundPhotoProps {
  photo: string;
  /** With its size and the colours behind what stands in the photo's place. */
  className: string;
  /** Stands there while there is no photo, or none that can be shown. */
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
