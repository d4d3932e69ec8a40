import { createContext } from "react";
import { type PremiumStorefrontTheme, resolvePremiumStorefrontTheme } from "../../store-design/storefrontTheme";

/**
 * The look of the open store, for every part of its page. The dialogs need it, too: the product, the cart and the
 * buyer's form are opened by the catalog, which knows no styles, but drawn by the store's own components.
 */
export const StoreLook = createContext<PremiumStorefrontTheme>(resolvePremiumStorefrontTheme());
