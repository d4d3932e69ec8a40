/*
 * Turns a restaurant's raw location value into a card with its place name, its address and a link
 * that opens the map in a new tab.
 */
import { MapPin } from "lucide-react";
import { buildRestaurantMapsUrl, normalizeRestaurantLocation } from "../../../restaurant/settings/location";

/** Shows where the restaurant is. */
export function RestaurantLocationCard({ location }: { location: unknown }) {
  const { placeName, address } = normalizeRestaurantLocation(location);
  const mapsUrl = buildRestaurantMapsUrl(location);
  // One of the three is enough to keep the card. A location that yields a map link but no texts
  // still shows the heading and the button, and one that yields nothing leaves no empty frame.
  if (!placeName && !address && !mapsUrl) return null;
  return (
    <section
      aria-label="Ubicación del restaurante"
      className="flex items-center gap-3 rounded-card border border-line px-4 py-3"
    >
      <MapPin size={20} aria-hidden className="shrink-0 text-muted" />
      <div className="min-w-0 flex-1">
        <p className="text-caption text-muted uppercase tracking-widest">Visítanos</p>
        {placeName && <p className="truncate font-semibold">{placeName}</p>}
        {address && <p className="line-clamp-2">{address}</p>}
      </div>
      {mapsUrl && (
        <a
          href={mapsUrl}
          target="_blank"
          rel="noopener noreferrer"
          className="inline-flex min-h-11 shrink-0 items-center rounded-control border border-line px-3 font-semibold hover:border-ink"
        >
          Cómo llegar
        </a>
      )}
    </section>
  );
}
