/** What a request to delete says besides whom: the cloud's functions delete nothing for a call that was made by mistake. */
export const deletionWords = {
  store: "ELIMINAR TIENDA",
  account: "ELIMINAR CUENTA",
  clientAccount: "ELIMINAR CLIENTE",
} as const;
