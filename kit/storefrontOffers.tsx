/*
 * Shows the merchandising parts of a public catalog one below the other, from campaign banner and
 * product rails to price labels, payment strips and empty states. The data is constant or made
 * once by makeProducts, and the same five products feed both rails. The callbacks handed to the
 * cards and rails do nothing, so a click changes no state here. Several parts appear more than
 * once with different props, so that their variants can be compared.
 */
import { useMemo } from "react";
import { CatalogEmptyState } from "../src/catalog/storefront/CatalogEmptyState";
import { AcceptedPaymentsStrip } from "../src/catalog/storefront/merchandising/AcceptedPaymentsStrip";
import { ActiveCampaignsBanner } from "../src/catalog/storefront/merchandising/ActiveCampaignsBanner";
import { MarqueeText } from "../src/catalog/storefront/merchandising/MarqueeText";
import { PublicBestSellerCard } from "../src/catalog/storefront/merchandising/PublicBestSellerCard";
import { PublicBestSellersRail } from "../src/catalog/storefront/merchandising/PublicBestSellersRail";
import { PublicDiscountPrice } from "../src/catalog/storefront/merchandising/PublicDiscountPrice";
import { PublicPromotionProductsRail } from "../src/catalog/storefront/merchandising/PublicPromotionProductsRail";
import { SocialNetworkIcon } from "../src/catalog/storefront/merchandising/SocialNetworkIcon";
import type { StorefrontProduct } from "../src/catalog/storefront/storefrontProps";
import { drawPhotos } from "./drawPhotos";
import { Section } from "./Section";

/**
 * The length of this list sets the number of products and photos. The order matters too:
 * makeProducts gives the second product an addon and leaves the fourth without stock.
 */
const NAMES = ["Café de origen 500 g", "Pan campesino", "Chocolate de mesa amargo con panela y canela", "Té", "Miel"];

/**
 * Builds complete storefront products directly, without a conversion from a snapshot, so each
 * field that the type requires has to be filled in here.
 */
function makeProducts(): StorefrontProduct[] {
  const photos = drawPhotos(NAMES.length, 300, 300);
  // Dividing by a cube spreads the prices widely: 1,250,000, then 156,250, about 46,296, 19,531.25
  // and 10,000. The offer on places 0, 2 and 4 isn't derived from that price. Its own numbers
  // agree with each other: 12,000 less 9,900 is 2,100, which is 17.5% and is written as 18.
  return NAMES.map((name, place) => ({
    id: String(place),
    slug: String(place),
    name,
    price: 1_250_000 / (place + 1) ** 3,
    stock: place === 3 ? 0 : 5,
    image: photos[place] ?? "",
    images: photos.slice(place, place + 1),
    description: "",
    categoryName: "",
    attributes: [],
    variants: [],
    addons: place === 1 ? [{ id: "x", name: "Queso", price: 500 }] : [],
    allowMultipleAddons: false,
    wholesaleEnabled: false,
    wholesalePrice: 0,
    restaurantSoldOut: false,
    madeToOrder: false,
    allowSaleWithoutStock: false,
    promotionPresentation:
      place % 2 === 0
        ? { price: 9_900, regularPrice: 12_000, savings: 2_100, percentage: 18, badge: "Oferta -18%" }
        : null,
  }));
}

/**
 * `as const` keeps each type as its exact text instead of a general string, and makes the list
 * read-only. The entries cover a percentage, a fixed price, whose percentage is 0, and a campaign
 * that needs a code.
 */
const CAMPAIGNS = [
  { id: "a", name: "Semana del café", type: "automatic", percentage: 15, requiresCode: false },
  { id: "b", name: "Precios de temporada", type: "fixed_price", percentage: 0, requiresCode: false },
  { id: "c", name: "Para clientes de siempre", type: "automatic", percentage: 20, requiresCode: true },
] as const;

/**
 * One shared function that does nothing stands in for opening a product and for asking for more
 * products.
 */
const open = () => {};

/** The campaigns and offers that buyers see. */
export function StorefrontOffers() {
  // With no dependencies the products are made once for each mount, so a new drawing of the
  // section doesn't draw the photos again.
  const products = useMemo(makeProducts, []);
  // The promotion rail gets ten items: the five products and a copy of each whose id ends in "b",
  // such as "0" and "0b". Without the suffix, ids would occur twice in one rail. The price labels
  // are finished texts, and the middle one leaves the alignment to the component's default.
  return (
    <Section title="Ofertas del catálogo">
      <ActiveCampaignsBanner campaigns={CAMPAIGNS} />
      <PublicPromotionProductsRail
        items={[...products, ...products.map((item) => ({ ...item, id: `${item.id}b` }))]}
        renderItem={(item) => <PublicBestSellerCard item={item} onOpen={open} />}
      />
      <PublicBestSellersRail items={products} onOpenProduct={open} onViewMoreProducts={open} />
      <div className="grid gap-4 sm:grid-cols-3">
        <PublicDiscountPrice currentLabel="$ 9.900" regularLabel="$ 12.000" align="left" />
        <PublicDiscountPrice currentLabel="Desde $ 1.250.000" regularLabel="$ 1.400.000" />
        <PublicDiscountPrice currentLabel="$ 9.900" regularLabel="$ 12.000" align="right" />
      </div>
      <AcceptedPaymentsStrip showAllPaymentMethods showCashOnDelivery />
      <AcceptedPaymentsStrip showCashOnDelivery compact />
      <div className="flex flex-wrap items-center gap-3">
        {["Instagram", "Facebook", "YouTube", "TikTok", "WhatsApp", "Blog"].map((network) => (
          <SocialNetworkIcon key={network} network={network} />
        ))}
        <span className="w-32 rounded-control border border-line px-2 py-1">
          <MarqueeText>Chocolate de mesa amargo con panela</MarqueeText>
        </span>
      </div>
      <CatalogEmptyState />
      <CatalogEmptyState restaurantMode />
    </Section>
  );
}
