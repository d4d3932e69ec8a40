/** The application's icon, which stands beside its name. */
export const brandMark = `<img src="/pwa-icon-192-v10.png" width="192" height="192" alt="">`;
