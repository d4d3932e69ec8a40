/*
 * Draws one product in the form that the store's style and the list's layout call for: a list row,
 * an editorial card or a grid card. Each form asks once for the product's price labels, gives the
 * badge to the photo and the rest to the price, and passes the remaining props on to the shared
 * parts. Colours are worked out per palette against the ground a card stands on and are laid over
 * the theme's own card styles. The card is memoised, so callers should pass the same callbacks
 * from one drawing to the next, or every card is drawn again.
 */
import { memo, use } from "react";
import { useCardPrice } from "../../../catalog/storefront/merchandising/useCardPrice";
import { CardPrice } from "../../../catalog/storefront/products/CardPrice";
import { ProductLink } from "../../../catalog/storefront/products/ProductLink";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import type { PremiumPalette } from "../../../store-design/builderTheme";
import { darken, LIGHT_CARD, pickReadable, writeOn, writePrices } from "../sections/grounds";
import type { ProductCardProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { CardButton } from "./CardButton";
import { CardPhoto } from "./CardPhoto";
import { type CardLook, cardLooks } from "./cardLooks";
import { describeProduct, describeStock, hasOptions } from "./productFacts";

interface LookedCardProps extends ProductCardProps {
  look: CardLook;
}

/** One product in a list, drawn in the store's style. */
export const PremiumProductCard = memo(function PremiumProductCard(props: ProductCardProps) {
  const look = cardLooks[props.storefrontStyle];
  // The layout is asked first, so an editorial style also gets ordinary rows in a list.
  if (props.layout === "list") return <ListCard {...props} look={look} />;
  return look.isEditorial ? <EditorialCard {...props} look={look} /> : <GridCard {...props} look={look} />;
});

/**
 * The look decides where the button goes: on the photo, beside the price, or across the width
 * below it. The three checks exclude each other, so at most one button is drawn. The look is split
 * off here because the parts inside take their classes from it one by one.
 */
function GridCard({ look, ...card }: LookedCardProps) {
  const { item, storefrontStyle, restaurantMode } = card;
  const { badge, ...labels } = useCardPrice(item);
  return (
    <article
      data-premium-product-card-style={storefrontStyle}
      data-premium-product-card-layout="grid"
      {...useCardGround(look, `flex h-full flex-col overflow-hidden ${look.card ?? ""}`)}
    >
      <CardPhoto {...card} offerBadge={badge} className={look.photo}>
        <span className="mt-auto flex w-full items-end justify-end gap-2">
          <OptionsMark {...card} />
          {look.button === "onPhoto" && <CardButton {...card} manner="onPhoto" />}
        </span>
      </CardPhoto>
      <div className={`flex flex-1 flex-col ${look.text}`}>
        <CardName {...card} className={look.name} />
        <p className={`text-muted text-small max-sm:hidden ${look.description ?? ""}`}>
          {describeProduct(item, restaurantMode)}
        </p>
        <p className="mt-auto pt-1 text-caption text-muted">{describeStock(item, { restaurantMode })}</p>
        <div className={`flex items-end justify-between gap-1 whitespace-nowrap ${look.price ?? ""}`}>
          <CardPrice {...labels} align="left" />
          {look.button === "besidePrice" && <CardButton {...card} manner="besidePrice" />}
        </div>
        {look.button === "wide" && <CardButton {...card} manner="wide" />}
      </div>
    </article>
  );
}

/**
 * Has no ground of its own and stands directly on the page. It therefore takes just the price
 * colours computed for the page's background, and its name and other texts inherit the page's
 * colour.
 */
function EditorialCard({ look, ...card }: LookedCardProps) {
  const { item, storefrontStyle, restaurantMode } = card;
  const { badge, ...labels } = useCardPrice(item);
  // Dark here depends on the owner's background, not on the style: it holds when white is the
  // readable colour on that background. The grid and list cards go by look.isDark instead.
  const { isDark, style } = paintCards(use(StoreLook).palette).onPage;
  return (
    <article
      data-premium-product-card-style={storefrontStyle}
      className={`flex h-full flex-col ${isDark ? "quorvi-dark" : ""}`}
      style={style}
    >
      <CardPhoto {...card} offerBadge={badge} className={look.photo} />
      <div className={`flex flex-1 flex-col ${look.text}`}>
        <p className="text-caption opacity-70">{describeStock(item, { restaurantMode, isEditorial: true })}</p>
        <CardName {...card} className={look.name} />
        <div className="mt-auto flex flex-col gap-2 pt-1">
          <CardPrice {...labels} align="left" />
          <CardButton {...card} manner={look.button} />
        </div>
      </div>
    </article>
  );
}

/**
 * Uses the look for its ground alone. Photo size, name and button are the same in every style, so
 * rows line up whichever look the store has.
 */
function ListCard({ look, ...card }: LookedCardProps) {
  const { item, storefrontStyle, restaurantMode } = card;
  const { badge, ...labels } = useCardPrice(item);
  return (
    <article
      data-premium-product-card-style={storefrontStyle}
      data-premium-product-card-layout="list"
      {...useCardGround(look, "flex gap-3 p-2 sm:items-center sm:gap-4")}
    >
      <CardPhoto {...card} offerBadge={badge} className="size-24 rounded-control sm:size-32">
        <span className="mt-auto flex w-full justify-end max-sm:hidden">
          <OptionsMark {...card} />
        </span>
      </CardPhoto>
      <div className="flex min-w-0 flex-1 flex-col gap-1 sm:flex-row sm:items-center sm:gap-4">
        <div className="min-w-0 flex-1">
          <CardName {...card} className="font-semibold" />
          <p className="line-clamp-1 text-muted text-small sm:line-clamp-2">{describeProduct(item, restaurantMode)}</p>
        </div>
        <div className="mt-auto flex items-end justify-between gap-3 whitespace-nowrap sm:mt-0 sm:w-56 sm:items-center">
          <div>
            <p className="text-caption text-muted">{describeStock(item, { restaurantMode })}</p>
            <CardPrice {...labels} align="left" />
          </div>
          <CardButton {...card} manner="besidePrice" />
        </div>
      </div>
    </article>
  );
}

/**
 * Its white ground and dark text are fixed rather than taken from the theme, because it lies on a
 * photo whose colours are unknown.
 */
function OptionsMark({ item, restaurantMode }: ProductCardProps) {
  if (!hasOptions(item)) return null;
  return (
    <span className="min-w-0 truncate rounded-full bg-white/90 px-2 py-0.5 text-gray-950">
      {restaurantMode ? "Personalizar" : "Opciones"}
    </span>
  );
}

function CardName({ item, getProductUrl, onOpenProduct, className }: ProductCardProps & { className: string }) {
  return (
    <ProductLink
      productUrl={getProductUrl(item)}
      open={() => onOpenProduct(item)}
      className={`line-clamp-2 ${className}`}
    >
      {item.name}
    </ProductLink>
  );
}

/**
 * Returns the background of a card and the colours of its texts. Cards are light in every store, except in dark styles:
 * there they have the store's dark colour.
 */
function useCardGround({ isDark }: CardLook, className: string) {
  // Reads the context, so it is a hook and must run on every drawing of a card, in the same order.
  // Its result is spread into the article and supplies both className and style.
  const { palette, cardClassName, cardStyleObject } = use(StoreLook);
  const { light, dark } = paintCards(palette);
  // The computed colours are spread last so that they win over the theme's where both set the same
  // property.
  if (!isDark) return { className: `${cardClassName} ${className}`, style: { ...cardStyleObject, ...light } };
  // The theme's card class is left out here, and a border is added instead. The dark background is
  // set inline, where it also covers one from cardStyleObject.
  return { className: `border quorvi-dark ${className}`, style: { ...cardStyleObject, ...dark } };
}

/** The colours of a store's cards. They are the same for thousands of products, so each card needn't compare them again. */
const paintCards = rememberPerRecord((palette: PremiumPalette) => {
  const { background } = palette;
  // Serves both as the ground that the text colours are computed for and as the background that is
  // drawn. The two must stay the same colour, or the contrast is worked out for a ground nobody
  // sees.
  const night = darken(palette);
  // Joins the colours for ordinary text with those for prices, both for the same ground. If both
  // set a property, the one for prices wins.
  const paint = (ground: string) => ({ ...writeOn(palette, ground), ...writePrices(palette, ground) });
  return {
    light: paint(LIGHT_CARD),
    dark: { ...paint(night), backgroundColor: night },
    onPage: { isDark: pickReadable(background) === "#ffffff", style: writePrices(palette, background) },
  };
});
