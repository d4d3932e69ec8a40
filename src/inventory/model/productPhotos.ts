interface PhotographedItem {
  image?: string;
  images?: readonly string[];
}

/** In their order. Old records have a single one. */
export function listPhotos({ image, images }: PhotographedItem): string[] {
  const photos = images?.length ? images : [image];
  return photos.filter((photo): photo is string => Boolean(photo));
}
