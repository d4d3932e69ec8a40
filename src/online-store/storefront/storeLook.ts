import { createContext } from "react";
import { type PremiumStorefrontTheme, resolvePremiumStorefrontTheme } from "../../store-design/storefrontTheme";

/**
 * How the open store looks, for each part of its page and for what stands over that: an opened product, the cart and the buyer's
 * form are drawn by the catalog, which knows no styles, in the store's own components.
 */
export const StoreLook = createContext<PremiumStorefrontTheme>(resolvePremiumStorefrontTheme());
