/**
 * The settings of somebody who has taken the first steps. Tests, benchmarks and pictures start so, and without the
 * greeting, which lies over the map.
 */
export const returningUser = ({ greeting = false } = {}) => ({
  onboardingFinished: true,
  locationPermissionsGranted: true,
  consent: { version: '2023/11', timestamp: Date.now(), analytics: true, explicit: true },
  ...(!greeting && { showWeather: false }),
});

/** Before each start of the app in a browser's page, stores those of the settings that the device has none of. */
export const storeSettings = (page, settings) =>
  page.addInitScript((settings) => {
    try {
      for (const [name, value] of Object.entries(settings)) {
        const key = `settings_${name}`;
        if (localStorage.getItem(key) === null) localStorage.setItem(key, JSON.stringify(value));
      }
    } catch {
      // Some tests forbid the storage.
    }
  }, settings);
