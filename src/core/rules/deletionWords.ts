/**
 * Words that each request to delete must contain, so that the cloud's functions delete nothing for a call made by
 * mistake.
 */
export const deletionWords = {
  store: "ELIMINAR TIENDA",
  account: "ELIMINAR CUENTA",
  clientAccount: "ELIMINAR CLIENTE",
} as const;
