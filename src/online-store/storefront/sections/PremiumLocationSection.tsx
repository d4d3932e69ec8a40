/*
 * Lists the store's places, hours and mail address, each with an icon, above buttons for WhatsApp
 * and the map. The places, the hours and the map come from the store's config, the other two from
 * its props. Facts without a value are dropped before anything is drawn.
 */
import { Clock, Mail, MapPin, MessageCircle } from "lucide-react";
import { type ComponentType, use } from "react";
import type { SectionProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { getPremiumStoreLocation } from "../viewData/storeContents";
import { StoreLink } from "./StoreLink";
import { SectionHeading, StoreSection } from "./StoreSection";
import { sectionLooks } from "./sectionLooks";
import { chooseWords } from "./sectionWords";

/** Shows where the store is and how to contact it. */
export function PremiumLocationSection({ settings, store }: SectionProps<"contact">) {
  const { brand, contactUrl, restaurantMode } = store;
  // A store may have no location at all. The empty object then leaves these values undefined, and
  // the filter below drops their lines.
  const { city, addressPublic, serviceArea, hours, mapUrl } = getPremiumStoreLocation(store.config) ?? {};
  const lines: [icon: ComponentType<{ size: number; className: string }>, text: string | undefined][] = [
    [MapPin, city],
    [MapPin, serviceArea],
    [MapPin, addressPublic],
    [Clock, hours],
    [Mail, brand.contactEmail],
  ];
  const said = lines.filter(([, text]) => text);
  const { isCentred } = sectionLooks[use(StoreLook).storefrontStyle];
  const words = chooseWords("contact", settings, {
    eyebrow: "Ubicacion y contacto",
    title: restaurantMode ? "Habla con el restaurante" : "Habla con la tienda",
  });
  // One fact, one link or typed words are enough to keep the section. A store with just a map link
  // gets the heading and one button, while the default heading alone doesn't count.
  if (said.length === 0 && !mapUrl && !contactUrl && !words.areTyped) return null;
  // The row of buttons is in the markup even without links. A missing link leaves no node in it,
  // so the empty:hidden class takes the row and its margin away.
  return (
    <StoreSection id="premium-contact" data-premium-section="location">
      <SectionHeading {...words} />
      {said.length > 0 && (
        <ul className={`gap-x-8 gap-y-4 ${isCentred ? CENTRED : "premium-columns grid sm:grid-cols-2"}`}>
          {said.map(([Icon, text]) => (
            <li key={text} className="flex min-w-0 gap-3 text-input">
              <Icon size={20} aria-hidden className="mt-0.5 shrink-0 text-(--section-mark)" />
              <span className="min-w-0 whitespace-pre-line wrap-anywhere">{text}</span>
            </li>
          ))}
        </ul>
      )}
      <div className={`mt-7 flex flex-wrap gap-3 empty:hidden max-sm:*:w-full ${isCentred ? "justify-center" : ""}`}>
        {contactUrl && (
          <StoreLink isMain href={contactUrl} isElsewhere>
            <MessageCircle size={18} aria-hidden />
            WhatsApp
          </StoreLink>
        )}
        {mapUrl && (
          <StoreLink href={mapUrl} isElsewhere>
            <MapPin size={18} aria-hidden />
            Ver mapa
          </StoreLink>
        )}
      </div>
    </StoreSection>
  );
}

/**
 * Takes the place of the two-column grid in centred styles, so that an odd last item stands in the
 * middle instead of at the left.
 */
const CENTRED = "flex flex-col items-center sm:flex-row sm:flex-wrap sm:justify-center";
