/** The app's pages in the stores. */
export const storePages = {
  apple: 'https://apps.apple.com/app/kovra',
  google: 'https://play.google.com/store/apps/details?id=app.kovra',
  garmin: 'https://apps.garmin.com/developer/kovra/apps',
  huawei: 'https://appgallery.huawei.com/search/kovra',
};
