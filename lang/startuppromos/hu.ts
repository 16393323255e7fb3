/**
 * Hungarian update warning, formally worded, with HTML tags for emphasis.
 */
export default {
  STARTUP_OBSOLETE_APP: 'A Kovra alkalmazás ezen verziója <b>elavult</b>, és hamarosan nem fog működni. Kérjük, <b>frissítse a Kovra alkalmazást</b> a legújabb verzióra.',
};
