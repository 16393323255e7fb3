export { describeWeatherGroup, weatherGroup, weatherWords } from './presentWeather';
