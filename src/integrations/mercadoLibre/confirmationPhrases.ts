/** What a request that stops something says besides: the cloud's functions stop nothing for a call that was made by mistake. */
export const confirmationPhrases = {
  disconnect: "DESCONECTAR MERCADO LIBRE",
  unlink: "DESVINCULAR PRODUCTO",
  pause: "PAUSAR STOCK",
} as const;
