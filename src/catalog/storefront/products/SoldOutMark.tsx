import { getSoldOutText } from "./productState";

/** Lies over the photo of a product that isn't available at the moment. */
export function SoldOutMark({ restaurantMode = false }: { restaurantMode?: boolean }) {
  return (
    <span className="absolute inset-0 grid place-items-center p-2">
      <span
        role="img"
        aria-label={restaurantMode ? "Plato o bebida no disponible" : "Producto agotado"}
        className="rounded-full bg-ink px-3 py-1 font-semibold text-app text-caption"
      >
        {getSoldOutText(restaurantMode)}
      </span>
    </span>
  );
}
