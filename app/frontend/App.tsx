import { Text, View } from 'react-native';
import Svg, { Circle } from 'react-native-svg';

export function App() {
  return (
    <View>
      <Text>Vyn</Text>
      <Svg width={20} height={20}>
        <Circle cx={10} cy={10} r={8} />
      </Svg>
    </View>
  );
}
