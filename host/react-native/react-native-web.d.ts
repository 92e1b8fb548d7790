/** react-native-web ships no types; what it offers has React Native's. */
declare module 'react-native-web' {
  export * from 'react-native';
}
