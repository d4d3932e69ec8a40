/**
 * The phrases that requests to stop something have to contain. Without them the cloud's functions refuse, so that a
 * mistaken call has no effect.
 */
export const confirmationPhrases = {
  disconnect: "DESCONECTAR MERCADO LIBRE",
  unlink: "DESVINCULAR PRODUCTO",
  pause: "PAUSAR STOCK",
} as const;
