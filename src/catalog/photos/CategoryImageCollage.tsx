import { MarkedPhoto, type MarkedPhotoProps } from "./MarkedPhoto";

interface CategoryImageCollageProps extends Pick<MarkedPhotoProps, "priority" | "watermarkSettings"> {
  images: readonly string[];
  /** The name of the category. Leave it out if the name is shown beside the photos. */
  name?: string;
}

const TILES = [0, 1, 2, 3];

/** Fills its frame with one photo, or with four tiles. Two or three photos are repeated to fill all tiles. */
export function CategoryImageCollage({ images, name, priority, watermarkSettings }: CategoryImageCollageProps) {
  const photos = [...new Set(images.map((image) => image.trim()).filter(Boolean))].slice(0, TILES.length);
  const photo = {
    watermarkSettings,
    variant: "compact" as const,
    className: "size-full",
    photoClassName: "object-top",
  };
  if (photos.length < 2) return <MarkedPhoto {...photo} src={photos[0] ?? ""} alt={name} priority={priority} />;
  return (
    <span className="grid size-full grid-cols-2 grid-rows-2 gap-px">
      {TILES.map((tile) => (
        <MarkedPhoto
          key={tile}
          {...photo}
          src={photos[tile % photos.length] ?? ""}
          alt={tile === 0 ? name : ""}
          priority={priority && tile === 0}
          iconSize={20}
        />
      ))}
    </span>
  );
}
