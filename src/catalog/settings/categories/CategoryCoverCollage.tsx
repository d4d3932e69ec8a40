import { InventoryMediaImage } from "../../../inventory/media/InventoryMediaImage";

interface CategoryCoverCollageProps {
  images: readonly string[];
  /** It is in sight at once. */
  priority?: boolean;
}

/** One photo fills the square; up to four share it, taken in turn until it is full. */
export function CategoryCoverCollage({ images, priority = false }: CategoryCoverCollageProps) {
  const photos = [...new Set(images.filter(Boolean))].slice(0, 4);
  const cells = photos.length > 1 ? [0, 1, 2, 3] : [0];
  return (
    <span
      className={`grid aspect-square size-full overflow-hidden rounded-control ${cells.length > 1 ? "grid-cols-2" : ""}`}
    >
      {cells.map((cell) => (
        <InventoryMediaImage
          key={cell}
          product={{}}
          src={photos[cell % photos.length] ?? ""}
          loading={priority ? "eager" : "lazy"}
          className="size-full rounded-none"
        />
      ))}
    </span>
  );
}
