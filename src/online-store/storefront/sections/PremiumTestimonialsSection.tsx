/*
 * Shows the testimonials from the store's config as cards, in three columns on wider screens. A
 * card always has a name and a picture or an icon; the stars and the text are left out when there
 * are none. The rating is cut to a whole number from 0 to 5 before the stars are drawn.
 */
import { Star, UserRound } from "lucide-react";
import { ProgressiveImage } from "../../../catalog/photos/ProgressiveImage";
import { clamp } from "../../../core/rules/rounding";
import type { SectionProps } from "../storefrontProps";
import { listPremiumStoreTestimonials } from "../viewData/storeContents";
import { SectionHeading, StoreCard, StoreSection } from "./StoreSection";
import { chooseWords } from "./sectionWords";

/** Shows what buyers say about the store. */
export function PremiumTestimonialsSection({ settings, store }: SectionProps<"testimonials">) {
  const { restaurantMode } = store;
  const testimonials = listPremiumStoreTestimonials(store.config);
  const words = chooseWords("testimonials", settings, {
    eyebrow: "Testimonios",
    title: restaurantMode ? "Comensales que recomiendan el restaurante" : "Clientes que recomiendan la tienda",
  });
  // Without testimonials, a title alone would promise something that isn't there.
  if (testimonials.length === 0 && !words.text) return null;
  // A rating of 0 draws no stars, since it would otherwise be announced without anything to see.
  // The text takes the free height of its card, which keeps the names at the bottom in line across
  // a row.
  return (
    <StoreSection data-premium-section="testimonials">
      <SectionHeading {...words} />
      <ul className="premium-columns grid gap-4 md:grid-cols-3 md:gap-5">
        {testimonials.map(({ id, name, text, rating, avatarUrl }) => (
          <li key={id} className="flex">
            <StoreCard className="flex w-full flex-col gap-4 p-5 sm:p-6">
              {rating > 0 && <Stars rating={rating} />}
              {text && <p className="flex-1 whitespace-pre-line text-input leading-relaxed">{text}</p>}
              <div className="flex items-center gap-3">
                {avatarUrl ? (
                  <ProgressiveImage
                    src={avatarUrl}
                    alt=""
                    iconSize={18}
                    className="size-10 rounded-full object-cover"
                    fallbackClassName={AVATAR}
                  />
                ) : (
                  <span className={AVATAR}>
                    <UserRound size={18} aria-hidden />
                  </span>
                )}
                <p className="min-w-0 font-semibold">{name}</p>
              </div>
            </StoreCard>
          </li>
        ))}
      </ul>
    </StoreSection>
  );
}

/**
 * Used both for a testimonial without a photo and as the photo's fallback. It has the photo's
 * size, so the name beside it doesn't move when one replaces the other.
 */
const AVATAR = "grid size-10 shrink-0 place-items-center rounded-full bg-current/8 text-current/70";

/** Returns the number of full stars. */
export const countPremiumRatingStars = (rating: unknown): number => clamp(Math.trunc(Number(rating)) || 0, 0, 5);

function Stars({ rating }: { rating: number }) {
  // The stars are hidden from screen readers, so the label alone carries the rating. The count is
  // cut and not rounded: 4.7 draws four stars, while the label says 4.7. A rating that isn't a
  // number counts as 0.
  return (
    <div role="img" aria-label={`${rating} estrellas`} className="flex gap-0.5 text-(--section-mark)">
      {Array.from({ length: countPremiumRatingStars(rating) }, (_, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they are all alike.
        <Star key={place} size={16} fill="currentColor" aria-hidden />
      ))}
    </div>
  );
}
