export {
  parseRouteString,
  roundRouteString,
  writeRouteString,
  type RouteCoordsString,
  type RoutePoint,
} from './routeText';
