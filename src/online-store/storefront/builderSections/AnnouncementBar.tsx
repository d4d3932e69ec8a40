/*
 * Draws one line of text on a ground chosen by the tone, with a text colour matched to that
 * ground. Without settings it shows a usual sentence on the dark ground.
 */
import { use } from "react";
import { getPremiumReadableTextColor } from "../../../store-design/designSystem/contrast";
import { paintGround, pickReadable } from "../sections/grounds";
import type { SectionProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";

/** A line at the top with the store's news. */
export function AnnouncementBar({ settings, store }: SectionProps<"announcement">) {
  const { palette } = use(StoreLook);
  const tone = settings?.tone ?? "dark";
  // The dark tone uses the palette's secondary colour, whereas light is white in every palette.
  const ground = { dark: palette.secondary, accent: palette.accent, light: "#ffffff" }[tone];
  const painted =
    tone === "light"
      ? paintGround(palette, ground)
      : { backgroundColor: ground, color: pickReadable(ground, getPremiumReadableTextColor(ground)) };
  const usual = store.restaurantMode ? "Pide directo al restaurante" : "Compra directo con la tienda";
  // An owner's empty text is kept by ?? and hides the bar. The usual sentence appears only when no
  // text is set.
  const text = settings?.text ?? usual;
  if (!text) return null;
  return (
    <p
      className={`text-balance px-4 py-2.5 text-center font-bold text-caption uppercase tracking-[0.12em] ${tone === "light" ? "border-gray-200 border-b" : ""}`}
      style={painted}
    >
      {text}
    </p>
  );
}
