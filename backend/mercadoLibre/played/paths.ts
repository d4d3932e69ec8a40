/**
 * The path above all pages of the marketplace that the local backend simulates. The site has it too, in
 * `localMarketplaceUrl`.
 */
export const MARKETPLACE_PATH = "/sample-marketplace";

export const AUTHORIZATION_PATH = `${MARKETPLACE_PATH}/authorization`;

export const getItemPath = (itemId: string) => `${MARKETPLACE_PATH}/articulos/${itemId}`;
export const getSellerPath = (sellerId: string) => `${MARKETPLACE_PATH}/vendedores/${sellerId}`;
export const getPicturePath = (picture: string) => `${MARKETPLACE_PATH}/fotos/${picture}.svg`;
